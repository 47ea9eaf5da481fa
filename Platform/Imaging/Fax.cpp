// The codes are read as those of a TIFF file.
#include "Platform/Imaging/Fax.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {
std::vector<uint8_t> AsTiff(const FaxPage& page, FileBytes codes) {
    constexpr uint32_t kFields = 11, kCodesPlace = 8 + 2 + kFields * 12 + 4;
    const struct {
        uint16_t tag, kind;
        uint32_t count, value;
    } fields[kFields] = {
        {256, 4, 1, page.width},
        {257, 4, 1, page.height},
        {258, 3, 1, 1}, // a bit for each pixel
        {259, 3, 1, page.coding},
        {262, 3, 1, 0}, // 0 is white
        {266, 3, 1, page.isLowestBitFirst ? 2u : 1u},
        {273, 4, 1, kCodesPlace},
        {277, 3, 1, 1},
        {278, 4, 1, page.height}, // all rows in one strip
        {279, 4, 1, uint32_t(codes.size())},
        {292, 4, 1, page.hasTwoDimensions},
    };
    constexpr uint8_t kStart[] = {'I', 'I', 42, 0, 8, 0, 0, 0, kFields, 0};
    std::vector<uint8_t> file(kCodesPlace + codes.size());
    std::memcpy(file.data(), kStart, sizeof kStart);
    std::memcpy(file.data() + sizeof kStart, fields, sizeof fields);
    std::copy(codes.begin(), codes.end(), file.begin() + kCodesPlace);
    return file;
}

class FaxPicture : public PictureSource {
public:
    FaxPicture(const FaxPage& page, FileBytes codes) : file(AsTiff(page, codes)), picture(ReadTiff(file, 1)) {
        header = picture->header;
        header.biXPelsPerMeter = LONG(std::lround(page.across / 0.0254));
        header.biYPelsPerMeter = LONG(std::lround(page.down / 0.0254));
        std::memcpy(colors, picture->colors, sizeof colors);
    }
    uint8_t* Row(int32_t number) override { return picture->Row(number); }

private:
    const std::vector<uint8_t> file;
    const std::unique_ptr<PictureSource> picture;
};
} // namespace

std::unique_ptr<PictureSource> ReadFaxPage(const FaxPage& page, FileBytes codes) {
    CheckSize(page.width, page.height);
    return std::make_unique<FaxPicture>(page, codes);
}
