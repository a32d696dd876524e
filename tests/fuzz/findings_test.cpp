/*
 * Reads one sample twice through the library's C functions, at full size and then very small, and
 * checks that the writers still produce the model with layer combining on.
 */
#include "support/library_test.h"

namespace tsrn::test {
namespace {

using CombinedRecords = LibraryTest;

TEST_F(CombinedRecords, KeepAModelThatIsSmallerThanTheWeldTolerance) {
    const std::string sample = SourcePath("fuzz/corpus/truespace/nested_groups.cob");
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
    ASSERT_EQ(Tsrn_Read(TSRN_READ_TRUESPACE, sample.c_str(), 1), 1);
    const int stlSize = Tsrn_PreBufferWrite(TSRN_WRITE_STL_BINARY);

    // A binary STL has a fixed header and 50 bytes for each triangle, so an equal size means that
    // no triangle was lost at the tiny scale.
    ASSERT_EQ(Tsrn_Read(TSRN_READ_TRUESPACE, sample.c_str(), 1e-9), 1);
    EXPECT_EQ(Tsrn_PreBufferWrite(TSRN_WRITE_STL_BINARY), stlSize);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_POINT_RECORDS, 0);
    for (const int format : {TSRN_WRITE_COLLADA, TSRN_WRITE_KMZ, TSRN_WRITE_TRUESPACE_BINARY, TSRN_WRITE_XGL}) {
        EXPECT_GT(Tsrn_PreBufferWrite(format), 0) << format;
    }
}

}  // namespace
}  // namespace tsrn::test
