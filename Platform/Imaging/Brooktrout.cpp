// Faxes as Brooktrout's cards store them: a header, then the rows as they came over the line. Each begins
// with a code of eleven zeros or more and a one, and six of these stand at the end. Nothing says how many
// rows there are, or which bit of a byte came first.
#include "Platform/Imaging/Fax.h"

namespace {
constexpr size_t kHeaderBytes = 128;
constexpr int kLeastZeros = 11, kShortestRow = 17; // bits; it is white

struct Tally {
    uint32_t rows = 0, scraps = 0; // too short for a row, as in files that are no faxes
};

Tally CountRows(FileBytes codes, bool isLowestBitFirst) {
    Tally tally;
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
                const int between = sinceBegin - zeros - 1;
                if (between > 0) ++(between < kShortestRow ? tally.scraps : tally.rows);
                sinceBegin = 0;
            }
            zeros = 0;
        }
    return tally;
}

// In the wrong order most of the zeros are torn apart.
bool IsLowestBitFirst(FileBytes codes) {
    return CountRows(codes, true).rows > CountRows(codes, false).rows;
}

FaxPage PageOf(FileBytes codes) {
    constexpr uint32_t kUsualWidth = 1728; // that of a sheet of A4 or letter paper
    FaxPage page;
    page.coding = FaxPage::kGroup3;
    page.width = kUsualWidth;
    page.isLowestBitFirst = IsLowestBitFirst(codes);
    page.height = CountRows(codes, page.isLowestBitFirst).rows;
    return page;
}
} // namespace

bool IsBrooktrout(FileBytes bytes) {
    if (bytes.size() < kHeaderBytes + 4) return false;
    const FileBytes codes = bytes.subspan(kHeaderBytes);
    const bool beginsWithZeros = codes[0] == 0 && (codes[1] >> 5 == 0 || (codes[1] & 7) == 0);
    if (!beginsWithZeros || !(codes[1] || codes[2])) return false;
    const Tally tally = CountRows(codes, IsLowestBitFirst(codes));
    return tally.rows > 1 && tally.scraps <= tally.rows / 20; // a bad line leaves some
}

std::unique_ptr<PictureSource> ReadBrooktrout(FileBytes bytes) {
    if (bytes.size() <= kHeaderBytes) throw ImagingError{kImagingDamaged};
    const FileBytes codes = bytes.subspan(kHeaderBytes);
    return ReadFaxPage(PageOf(codes), codes);
}
