/*
 * Pins name checksums to fixed values and checks that one can be carried on from a prefix's.
 */
#include "bKernel/crc.h"

#include <gtest/gtest.h>

TEST(NameCRC, AgreesWithTheDiscs) {
    EXPECT_EQ(bkStringCRC("123456789"), NameCRC{0x89A1897F});
    EXPECT_EQ(bkStringCRC("abc"), NameCRC{0x2C17398C});
    EXPECT_EQ(bkCRC32("bc", 2, bkStringCRC("a")), bkStringCRC("abc"));
    EXPECT_EQ(bkStringCRC(""), NameCRC{});
}

// The brackets and braces directly follow Z and z in ASCII, so a range one too wide would change
// them.
TEST(NameCRC, FoldsOnlyAsciiLetters) {
    EXPECT_EQ(bkStringLwrCRC("A[Z\xC4"), bkStringCRC("a[z\xC4"));
    EXPECT_EQ(bkStringUprCRC("a{z\xE4"), bkStringCRC("A{Z\xE4"));
}
