// CALS raster files: a header of text lines, and then the codes of a fax, which are read as those of a TIFF
// file.
#include "Platform/Imaging/Picture.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <string>

namespace {
constexpr size_t kHeaderBytes = 2048;

struct CalsHeader {
    uint32_t width = 0, height = 0, dotsPerInch = 0;
    bool isUpright = true;

    explicit CalsHeader(FileBytes bytes) {
        constexpr size_t kLineBytes = 128;
        for (size_t at = 0; at < kHeaderBytes; at += kLineBytes) {
            const std::string line(reinterpret_cast<const char*>(&bytes[at]), kLineBytes);
            std::sscanf(line.c_str(), "rpelcnt: %u,%u", &width, &height);
            std::sscanf(line.c_str(), "rdensty: %u", &dotsPerInch);
            if (line.starts_with("rorient:")) isUpright = line.find("000,270") != std::string::npos;
        }
    }
};

std::vector<uint8_t> AsTiff(const CalsHeader& header, FileBytes codes) {
    constexpr uint32_t kFields = 9, kCodesPlace = 8 + 2 + kFields * 12 + 4;
    const struct {
        uint16_t tag, kind;
        uint32_t count, value;
    } fields[kFields] = {
        {256, 4, 1, header.width},
        {257, 4, 1, header.height},
        {258, 3, 1, 1}, // a bit for each pixel
        {259, 3, 1, 4}, // Group 4
        {262, 3, 1, 0}, // 0 is white
        {273, 4, 1, kCodesPlace},
        {277, 3, 1, 1},
        {278, 4, 1, header.height}, // all rows in one strip
        {279, 4, 1, uint32_t(codes.size())},
    };
    constexpr uint8_t kStart[] = {'I', 'I', 42, 0, 8, 0, 0, 0, kFields, 0};
    std::vector<uint8_t> file(kCodesPlace + codes.size());
    std::memcpy(file.data(), kStart, sizeof kStart);
    std::memcpy(file.data() + sizeof kStart, fields, sizeof fields);
    std::copy(codes.begin(), codes.end(), file.begin() + kCodesPlace);
    return file;
}

class CalsPicture : public PictureSource {
public:
    CalsPicture(const CalsHeader& cals, FileBytes codes)
        : file(AsTiff(cals, codes)), picture(ReadTiff(file, 1)) {
        header = picture->header;
        header.biXPelsPerMeter = header.biYPelsPerMeter = LONG(std::lround(cals.dotsPerInch / 0.0254));
        std::memcpy(colors, picture->colors, sizeof colors);
    }
    uint8_t* Row(int32_t number) override { return picture->Row(number); }

private:
    const std::vector<uint8_t> file;
    const std::unique_ptr<PictureSource> picture;
};
} // namespace

std::unique_ptr<PictureSource> ReadCals(FileBytes bytes) {
    if (bytes.size() <= kHeaderBytes) throw ImagingError{kImagingDamaged};
    const CalsHeader header(bytes);
    if (!header.isUpright) return nullptr;
    CheckSize(header.width, header.height);
    return std::make_unique<CalsPicture>(header, bytes.subspan(kHeaderBytes));
}
