// The channels that MODO items have.
#pragma once

#include <array>
#include <span>
#include <string_view>

namespace tsrn::lightwave {

/// In the order of the "CHNM" chunk that is written, where a channel is known by its index. The first is "unknown".
std::span<const std::string_view> ChannelNames();

/// Letter case does not count. 0 for a name that is not known.
int FindChannelIndex(std::string_view name);

/// One of the three channels that a colour or a vector consists of.
struct ChannelComponent {
    std::string_view letter;
    int channel = 0;
};
using VectorChannel = std::array<ChannelComponent, 3>;

/// The channels "name.X", "name.Y" and "name.Z", or else "name.R", "name.G" and "name.B"; null when there are none.
const VectorChannel* FindVectorChannel(std::string_view name);

/// The type of a channel's value, as a file states it.
enum class ChannelType { Integer = 1, Float = 2, Text = 3 };

}  // namespace tsrn::lightwave
