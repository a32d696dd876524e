// The names of an avatar's body parts. A tag means the same part in the Standard, Sequence and Prefixed schemes.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace tsrn {

inline constexpr int kNoAvatarTag = 0;
inline constexpr int kAvatarRootTag = 1;  ///< The pelvis.
inline constexpr int kAvatarTagCount = 82;
inline constexpr int kWorldsPlayerTagCount = 33;  ///< Beyond these that scheme has only "unknown1" and so on.

enum class AvatarNames {
    Standard,      ///< "Pelvis", "Torso", "RU_Arm"
    Sequence,      ///< "pelvis", "back", "rtshoulder"
    Prefixed,      ///< "aw_pelvis", "aw_back", "aw_rtshoulder"
    WorldsPlayer,  ///< as Sequence up to the toes, then parts of its own
};

/// Empty for a tag outside the tables.
std::string AvatarTagName(AvatarNames scheme, int tag);

/// The first tag of that name, in any letter case.
std::optional<int> FindAvatarTag(AvatarNames scheme, std::string_view name);

}  // namespace tsrn
