// Faxes as Brooktrout's cards store them: a header, then the rows as they came over the line. Each begins
// with a code of eleven zeros or more and a one, and six of these stand at the end. Nothing says how many
// rows there are, or which bit of a byte came first.
#include "Platform/Imaging/Fax.h"

namespace {
constexpr size_t kHeaderBytes = 128;
constexpr int kLeastZeros = 11;

uint32_t CountRows(FileBytes codes, bool isLowestBitFirst) {
    uint32_t rows = 0;
    int zeros = 0, sinceBegin = -1; // bits; before the first row there are none
    for (const uint8_t byte : codes)
        for (int i = 0; i < 8; ++i) {
            const bool isSet = byte >> (isLowestBitFirst ? i : 7 - i) & 1;
            if (sinceBegin >= 0) ++sinceBegin;
            if (!isSet) {
                ++zeros;
                continue;
            }
            if (zeros >= kLeastZeros) {
                if (sinceBegin > zeros + 1) ++rows; // something stood between the two codes
                sinceBegin = 0;
            }
            zeros = 0;
        }
    return rows;
}

FaxPage PageOf(FileBytes codes) {
    constexpr uint32_t kUsualWidth = 1728; // that of a sheet of A4 or letter paper
    FaxPage page;
    page.coding = FaxPage::kGroup3;
    page.width = kUsualWidth;
    const uint32_t highest = CountRows(codes, false), lowest = CountRows(codes, true);
    page.isLowestBitFirst = lowest > highest; // in the wrong order most of the zeros are torn apart
    page.height = std::max(lowest, highest);
    return page;
}
} // namespace

bool IsBrooktrout(FileBytes bytes) {
    if (bytes.size() < kHeaderBytes + 4) return false;
    const FileBytes codes = bytes.subspan(kHeaderBytes);
    const bool beginsWithZeros = codes[0] == 0 && (codes[1] >> 5 == 0 || (codes[1] & 7) == 0);
    return beginsWithZeros && (codes[1] || codes[2]) && PageOf(codes).height > 1;
}

std::unique_ptr<PictureSource> ReadBrooktrout(FileBytes bytes) {
    if (bytes.size() <= kHeaderBytes) throw ImagingError{kImagingDamaged};
    const FileBytes codes = bytes.subspan(kHeaderBytes);
    return ReadFaxPage(PageOf(codes), codes);
}
