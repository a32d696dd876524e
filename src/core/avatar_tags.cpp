/*
 * Translates between tag numbers and body part names. The tag is the index into a fixed table, so
 * the order of the entries carries the meaning. AvatarTagName picks the table by scheme, and
 * FindAvatarTag searches the names which that function produces, so the two directions agree.
 */
#include "core/avatar_tags.h"

#include <array>

#include "core/text.h"

namespace tsrn {
namespace {

// clang-format off
constexpr std::array<std::string_view, kAvatarTagCount> kStandardNames = {
    "Unassigned", "Pelvis", "Torso", "Neck", "Head", "R_Sternum", "RU_Arm", "RL_Arm", "R_Hand", "R_Fingers",
    "L_Sternum", "LU_Arm", "LL_Arm", "L_Hand", "L_Fingers", "RU_Leg", "RL_Leg", "R_Foot", "R_Toes", "LU_Leg", "LL_Leg",
    "L_Foot", "L_Toes", "Neck2", "Tail", "Tail2", "Tail3", "Tail4", "Obj", "Obj2", "Obj3", "Hair", "Hair2", "Hair3",
    "Hair4", "R_Breast", "L_Breast", "R_Eye", "L_Eye", "Lip_Upper", "Nose", "R_Ear", "L_Ear", "R_Brow", "L_Brow",
    "R_Lid", "L_Lid", "R_Cheek", "L_Cheek", "R_Lip_Upper", "L_Lip_Upper", "Lip_Lower", "R_Lip_Lower", "L_Lip_Lower",
    "Chin", "Torso2", "Chest", "R_Brow_Outer", "L_Brow_Outer", "R1_Finger1", "R1_Finger2", "R2_Finger1", "R2_Finger2",
    "R3_Finger1", "R3_Finger2", "R4_Finger1", "R4_Finger2", "R5_Finger1", "R5_Finger2", "L1_Finger1", "L1_Finger2",
    "L2_Finger1", "L2_Finger2", "L3_Finger1", "L3_Finger2", "L4_Finger1", "L4_Finger2", "L5_Finger1", "L5_Finger2",
    "Muscle", "Mandible", "Fat",
};

// Entry n must name the same part as entry n of kStandardNames: tag 6 is "RU_Arm" there and
// "rtshoulder" here. The array type does not catch a missing entry; later names would move down
// and the last would be empty.
constexpr std::array<std::string_view, kAvatarTagCount> kSequenceNames = {
    "Unassigned", "pelvis", "back", "neck", "head", "rtsternum", "rtshoulder", "rtelbow", "rtwrist", "rtfingers",
    "lfsternum", "lfshoulder", "lfelbow", "lfwrist", "lffingers", "rthip", "rtknee", "rtankle", "rttoes", "lfhip",
    "lfknee", "lfankle", "lftoes", "neck2", "tail", "tail2", "tail3", "tail4", "obj", "obj2", "obj3", "hair", "hair2",
    "hair3", "hair4", "rtbreast", "lfbreast", "rteye", "lfeye", "lipupper", "nose", "rtear", "lfear", "rtbrow",
    "lfbrow", "rtlid", "lflid", "rtcheek", "lfcheek", "rtlipupper", "lflipupper", "liplower", "rtliplower",
    "lfliplower", "chin", "back2", "chest", "rtbrowouter", "lfbrowouter", "rt1finger1", "rt1finger2", "rt2finger1",
    "rt2finger2", "rt3finger1", "rt3finger2", "rt4finger1", "rt4finger2", "rt5finger1", "rt5finger2", "lf1finger1",
    "lf1finger2", "lf2finger1", "lf2finger2", "lf3finger1", "lf3finger2", "lf4finger1", "lf4finger2", "lf5finger1",
    "lf5finger2", "muscle", "mandible", "fat",
};

// Matches kSequenceNames up to tag 22, "lftoes". Tag 23 is "back2" here but "neck2" there, so a
// later tag may mean another part.
constexpr std::array<std::string_view, kWorldsPlayerTagCount> kWorldsPlayerNames = {
    "UNASSIGNED", "pelvis", "back", "neck", "head", "rtsternum", "rtshoulder", "rtelbow", "rtwrist", "rtfingers",
    "lfsternum", "lfshoulder", "lfelbow", "lfwrist", "lffingers", "rthip", "rtknee", "rtankle", "rttoes", "lfhip",
    "lfknee", "lfankle", "lftoes", "back2", "tail", "mouth", "nose", "rtear", "lfear", "back3", "tail2", "tail3",
    "tail4",
};
// clang-format on

}  // namespace

std::string AvatarTagName(AvatarNames scheme, int tag) {
    if (tag < 0 || tag >= kAvatarTagCount) return {};
    switch (scheme) {
        case AvatarNames::Standard: return std::string(kStandardNames[tag]);
        case AvatarNames::Sequence: return std::string(kSequenceNames[tag]);
        case AvatarNames::Prefixed:
            // The unassigned tag has no "aw_" prefix.
            return tag == kNoAvatarTag ? "UNASSIGNED" : "aw_" + std::string(kSequenceNames[tag]);
        case AvatarNames::WorldsPlayer:
            return tag < kWorldsPlayerTagCount ? std::string(kWorldsPlayerNames[tag])
                                               : "unknown" + std::to_string(tag - kWorldsPlayerTagCount + 1);
    }
    // Reached only when `scheme` holds a value outside the enumeration.
    return {};
}

// Builds the names one by one until one matches, so a lookup costs up to 82 strings. The
// unassigned name is found as tag 0, which callers must tell apart from no result.
std::optional<int> FindAvatarTag(AvatarNames scheme, std::string_view name) {
    for (int tag = 0; tag < kAvatarTagCount; ++tag) {
        if (EqualsNoCase(AvatarTagName(scheme, tag), name)) return tag;
    }
    return std::nullopt;
}

}  // namespace tsrn
