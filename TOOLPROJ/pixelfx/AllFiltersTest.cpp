#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <algorithm>
#include <numeric>

namespace {
constexpr int32_t kHeight = 137, kWidth = 150; // parts of four tiles

class EveryFilter : public FilterTest, public testing::WithParamInterface<int32_t> {}; // an image mode
class EveryFilterBesideColors : public FilterTest {};

bool IsSelected(int32_t row, int32_t column) {
    return row + column > 100;
}

// How many pixels outside the selection differ.
int CountStrayChanges(const Picture& before, const Picture& after) {
    const bool isBitmap = before.mode == kBitmapMode;
    const size_t rowBytes = size_t(isBitmap ? (kWidth + 7) / 8 : kWidth);
    int count = 0;
    for (size_t plane = 0; plane < before.planes.size(); ++plane) {
        for (int32_t row = 0; row < kHeight; ++row) {
            const uint8_t* one = before.planes[plane].data() + size_t(row) * rowBytes;
            const uint8_t* other = after.planes[plane].data() + size_t(row) * rowBytes;
            for (int32_t column = 0; column < kWidth && !IsSelected(row, column); ++column)
                count += isBitmap ? (one[column / 8] ^ other[column / 8]) >> (7 - column % 8) & 1
                                  : one[column] != other[column];
        }
    }
    return count;
}

Picture MakePicture(ImageMode mode, int32_t height = kHeight, int32_t width = kWidth) {
    const bool isTransparent = mode == kRgbMode || mode == kCmykMode;
    Picture picture = Picture::Noise(mode, height, width, isTransparent);
    const Plane& opacity = picture.planes.back();
    for (size_t plane = 0; isTransparent && plane + 1 < picture.planes.size(); ++plane)
        for (size_t i = 0; i < opacity.size(); ++i) // colours lie over white
            picture.planes[plane][i] = std::max(picture.planes[plane][i], uint8_t(255 - opacity[i]));
    return picture;
}
} // namespace

// The first run is done with the dialog, whose outcome is recorded; the recording is then played with one and
// with 16 bands.
TEST_P(EveryFilter, RepeatsItsWorkAndLeavesWhatIsNotSelected) {
    for (int32_t row = 0; row < kHeight; ++row)
        for (int32_t column = 0; column < kWidth; ++column)
            selection.push_back(IsSelected(row, column) ? uint8_t(128 + column % 128) : 0);

    const Picture picture = MakePicture(ImageMode(GetParam()));
    for (const PropertyList* filter : AllFilters()) {
        if (!filter->Supports(GetParam())) continue;
        SCOPED_TRACE(filter->name);
        played = {};
        const Picture changed = FilterWithDialog(filter->id, picture);
        EXPECT_EQ(status, filter->name == "Histogram..." ? kUserCanceled : kNoError);
        played = recorded;
        EXPECT_EQ(Filter(filter->id, picture).planes, changed.planes);
        EXPECT_EQ(CountStrayChanges(picture, changed), 0);
    }
}

TEST_F(EveryFilterBesideColors, ChangesAKeptSelectionAsItWouldAlone) {
    constexpr int32_t kRows = 31, kColumns = 47;
    for (const ImageMode mode : {kGrayMode, kIndexedMode, kRgbMode, kLabMode}) {
        Picture picture = MakePicture(mode, kRows, kColumns);
        const int32_t kept = int32_t(picture.planes.size());
        picture.planes.push_back(Picture::Noise(kGrayMode, kRows, kColumns).planes[0]);
        picture.keptSelections = 1;
        std::vector<int32_t> colors(size_t(kept), 0);
        std::iota(colors.begin(), colors.end(), 0);
        for (const PropertyList* filter : AllFilters()) {
            if (!filter->Supports(mode) || filter->name == "Add Noise...") continue; // never the same
            SCOPED_TRACE(filter->name + " in mode " + std::to_string(mode));
            played = {};
            editedChannels = colors;
            Picture expected = Filter(filter->id, picture);
            played = recorded;
            editedChannels = {kept};
            expected.planes.back() = Filter(filter->id, picture).planes.back();
            editedChannels = colors;
            editedChannels.push_back(kept);
            const Picture found = Filter(filter->id, picture);
            for (size_t i = 0; i < found.planes.size(); ++i)
                EXPECT_TRUE(found.planes[i] == expected.planes[i]) << i;
        }
    }
}
INSTANTIATE_TEST_SUITE_P(InMode, EveryFilter, testing::Range<int32_t>(kBitmapMode, kLabMode + 1));
