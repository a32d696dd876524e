/*
 * Cuts names to the layer limit, and can clean them while restoring bytes above 0x7F from the
 * original.
 */
#include "core/name_index.h"

#include "core/layer_names.h"

namespace tsrn {

std::string CutName(std::string_view name) {
    return std::string(name.substr(0, kMaxLayerNameLength));
}

std::string CutAndCleanName(std::string_view name) {
    constexpr unsigned char kLastAscii = 0x7F;
    std::string cleaned = SanitizeName(CutName(name));
    for (std::size_t i = 0; i < cleaned.size(); ++i) {
        // Relies on `SanitizeName` keeping each byte at its index in `name`.
        if (static_cast<unsigned char>(name[i]) > kLastAscii) cleaned[i] = name[i];
    }
    return cleaned;
}

}  // namespace tsrn
