// PCX pictures, and DCX files, which hold several of them. Each row has its planes one after the other,
// mostly in run lengths.
#include "Platform/Imaging/Bytes.h"
#include "Platform/Imaging/Samples.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {
constexpr size_t kHeaderBytes = 128, kPaletteBytes = 1 + 256 * 3;
constexpr size_t kMostPages = 1023; // of a DCX file
constexpr uint8_t kPaletteFollows = 12, kRun = 0xC0, kLongestRun = 63;

struct PcxHeader {
    bool isPacked;
    int bits, planes; // bits of a pixel in each plane
    int32_t width, height, dotsX, dotsY;
    size_t planeBytes; // of a row

    explicit PcxHeader(ByteReader reader) {
        reader.Take(2);
        isPacked = reader.Byte() == 1;
        bits = reader.Byte();
        const int32_t left = reader.LittleShort(), top = reader.LittleShort();
        width = reader.LittleShort() - left + 1;
        height = reader.LittleShort() - top + 1;
        dotsX = reader.LittleShort();
        dotsY = reader.LittleShort();
        reader.Take(49);
        planes = reader.Byte();
        planeBytes = reader.LittleShort();
    }
};

class PcxPicture : public PictureSource {
public:
    PcxPicture(const PcxHeader& pcx, FileBytes packed)
        : planeBytes(pcx.planeBytes), isPacked(pcx.isPacked), reader(packed) {
        SetSize(pcx.width, pcx.height);
        SetGreys(pcx.bits);
        header.biXPelsPerMeter = LONG(std::lround(pcx.dotsX / 0.0254));
        header.biYPelsPerMeter = LONG(std::lround(pcx.dotsY / 0.0254));
        if (pcx.planes == 3) {
            header.biBitCount = 24;
            header.biClrUsed = 0;
            row.resize(size_t(pcx.width) * 3);
        }
        line.resize(planeBytes * size_t(pcx.planes));
        if (planeBytes < (size_t(pcx.width) * size_t(pcx.bits) + 7) / 8) throw ImagingError{kImagingDamaged};
    }

    void SetPalette(FileBytes parts) {
        for (size_t i = 0; i < 256; ++i) colors[i] = {parts[i * 3 + 2], parts[i * 3 + 1], parts[i * 3], 0};
    }

    uint8_t* Row(int32_t) override {
        if (isPacked)
            Unpack();
        else
            std::ranges::copy(reader.Take(line.size()), line.begin());
        if (row.empty()) return line.data();
        for (size_t x = 0; x < row.size() / 3; ++x)
            for (size_t part = 0; part < 3; ++part) row[x * 3 + part] = line[(2 - part) * planeBytes + x];
        return row.data();
    }

private:
    // Some programs let runs go on into the next row.
    void Unpack() {
        for (size_t at = 0; at < line.size();) {
            if (runLeft == 0) {
                runValue = reader.Byte();
                runLeft = 1;
                if (runValue >= kRun) {
                    runLeft = runValue & kLongestRun;
                    runValue = reader.Byte();
                }
            }
            const size_t count = std::min(runLeft, line.size() - at);
            std::fill_n(&line[at], count, runValue);
            runLeft -= count;
            at += count;
        }
    }

    size_t planeBytes;
    bool isPacked;
    ByteReader reader;
    std::vector<uint8_t> line, row;
    size_t runLeft = 0;
    uint8_t runValue = 0;
};

void PackPlane(const std::vector<uint8_t>& plane, std::vector<uint8_t>& packed) {
    for (size_t at = 0; at < plane.size();) {
        const uint8_t value = plane[at];
        size_t run = 1;
        while (run < kLongestRun && at + run < plane.size() && plane[at + run] == value) ++run;
        if (run > 1 || value >= kRun) packed.push_back(uint8_t(kRun | run));
        packed.push_back(value);
        at += run;
    }
}

std::vector<uint8_t> HeaderOf(const PictureOut& picture, int bits, int planes, size_t planeBytes) {
    std::vector<uint8_t> header{10, 5, 1, uint8_t(bits)};
    const auto put = [&](int32_t value) {
        header.push_back(uint8_t(value));
        header.push_back(uint8_t(value >> 8));
    };
    const BITMAPINFOHEADER& given = picture.header;
    for (const int32_t value : {0, 0, given.biWidth - 1, given.biHeight - 1}) put(value);
    for (const LONG perMeter : {given.biXPelsPerMeter, given.biYPelsPerMeter})
        put(int32_t(std::lround(PixelsPerInch(perMeter))));
    header.resize(65);
    if (bits == 1) std::fill_n(&header[19], 3, uint8_t(255)); // the colours: black and white
    header.push_back(uint8_t(planes));
    put(int32_t(planeBytes));
    put(1); // colours
    header.resize(kHeaderBytes);
    return header;
}

// Where the pictures of a DCX file begin.
std::vector<uint32_t> PagesOf(FileBytes bytes) {
    std::vector<uint32_t> places;
    ByteReader reader(bytes);
    reader.Take(4);
    while (places.size() < kMostPages) {
        const uint32_t low = reader.LittleShort(), place = low | uint32_t(reader.LittleShort()) << 16;
        if (place == 0) break;
        places.push_back(place);
    }
    return places;
}
} // namespace

std::unique_ptr<PictureSource> ReadPcx(FileBytes bytes) {
    ByteReader reader(bytes);
    const PcxHeader pcx(ByteReader(reader.Take(kHeaderBytes)));
    const bool hasPalette = pcx.planes == 1 && pcx.bits == 8;
    const bool isUsual =
        hasPalette || (pcx.planes == 1 && pcx.bits == 1) || (pcx.planes == 3 && pcx.bits == 8);
    if (!isUsual) return nullptr;
    if (!hasPalette) return std::make_unique<PcxPicture>(pcx, reader.Take(reader.Left()));

    if (reader.Left() < kPaletteBytes) throw ImagingError{kImagingDamaged};
    const FileBytes packed = reader.Take(reader.Left() - kPaletteBytes);
    if (reader.Byte() != kPaletteFollows) return nullptr;
    auto picture = std::make_unique<PcxPicture>(pcx, packed);
    picture->SetPalette(reader.Take(reader.Left()));
    return picture;
}

std::unique_ptr<PictureSource> ReadDcx(FileBytes bytes, int32_t page) {
    const std::vector<uint32_t> pages = PagesOf(bytes);
    if (page < 1 || size_t(page) > pages.size()) throw ImagingError{kImagingNoPage};
    const uint32_t begin = pages[size_t(page - 1)];
    size_t end = bytes.size();
    for (const uint32_t other : pages)
        if (other > begin) end = std::min<size_t>(end, other);
    if (begin >= end) throw ImagingError{kImagingDamaged};
    return ReadPcx(bytes.subspan(begin, end - begin));
}

int32_t CountDcxPages(FileBytes bytes) {
    return int32_t(PagesOf(bytes).size());
}

void WritePcx(const PictureOut& picture, int32_t file) {
    SamplesOut samples(picture);
    const bool hasColors = samples.kind == SamplesOut::kColors;
    if (samples.kind == SamplesOut::kPalette && samples.Bits() == 1)
        throw ImagingError{kImagingUnsupportedBits};
    const size_t width = size_t(picture.header.biWidth), planes = hasColors ? 3 : 1;
    const size_t used = (width * size_t(samples.Bits()) + 7) / 8, planeBytes = (used + 1) / 2 * 2;
    const uint8_t flip = samples.kind == SamplesOut::kBlackAndWhite && picture.WhiteIsFirst() ? 255 : 0;

    std::vector<uint8_t> packed = HeaderOf(picture, samples.Bits(), int(planes), planeBytes);
    std::vector<uint8_t> plane(planeBytes);
    for (int32_t y = 0; y < picture.header.biHeight; ++y) {
        const uint8_t* const row = samples.Take(y);
        for (size_t part = 0; part < planes; ++part) { // red comes first
            const uint8_t* from = row + planes - 1 - part;
            for (size_t x = 0; x < used; ++x, from += planes) plane[x] = *from ^ flip;
            PackPlane(plane, packed);
        }
        if (packed.size() < 65536) continue;
        WriteBytes(file, packed);
        packed.clear();
    }
    if (!hasColors && samples.Bits() == 8) {
        packed.push_back(kPaletteFollows);
        for (const RGBQUAD& color : picture.colors)
            packed.insert(packed.end(), {color.rgbRed, color.rgbGreen, color.rgbBlue});
    }
    WriteBytes(file, packed);
}

void WriteDcx(const PictureOut& picture, int32_t file) {
    std::vector<uint8_t> start(4 + 4 * (kMostPages + 1));
    const uint32_t values[] = {0x3ADE68B1, uint32_t(start.size())};
    std::memcpy(start.data(), values, sizeof values);
    WriteBytes(file, start);
    WritePcx(picture, file);
}
