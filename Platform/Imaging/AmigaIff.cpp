// Amiga IFF pictures: ILBM with bit planes, PBM with bytes; plain or run lengths; palettes, half-brite,
// hold-and-modify and 24 bits. They are written as 24-bit ILBM.
#include "Platform/Imaging/Bytes.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace {
constexpr uint32_t kHalfBrite = 0x80, kHoldAndModify = 0x800; // of the chunk CAMG

struct IffPicture {
    int32_t width = 0, height = 0;
    int planes = 0;
    int masking = 0; // 1: a plane more, which is a mask
    bool isPacked = false;
    bool isChunky = false; // PBM
    uint32_t viewMode = 0;
    int colorCount = 0;
    RGBQUAD colors[256]{};
    FileBytes body;
};

void ReadBitmapHeader(ByteReader reader, IffPicture& picture) {
    picture.width = reader.BigShort();
    picture.height = reader.BigShort();
    reader.Take(4);
    picture.planes = reader.Byte();
    picture.masking = reader.Byte();
    picture.isPacked = reader.Byte() == 1;
}

void ReadColors(FileBytes bytes, IffPicture& picture) {
    picture.colorCount = int(std::min<size_t>(bytes.size() / 3, 256));
    for (int i = 0; i < picture.colorCount; ++i)
        picture.colors[i] = {bytes[size_t(i) * 3 + 2], bytes[size_t(i) * 3 + 1], bytes[size_t(i) * 3], 0};
}

IffPicture ReadChunks(FileBytes bytes) {
    IffPicture picture;
    ByteReader reader(bytes);
    reader.Take(8);
    picture.isChunky = reader.Take(4)[0] == 'P';
    while (reader.Left() >= 8 && picture.body.empty()) {
        const FileBytes name = reader.Take(4);
        const std::string_view kind(reinterpret_cast<const char*>(name.data()), 4);
        const size_t length = reader.BigLong();
        // The last chunk of a file that was cut off still gives the rows that are there.
        const FileBytes data = reader.Take(std::min(length, reader.Left()));
        if (length & 1 && reader.Left()) reader.Take(1);
        if (kind == "BMHD") ReadBitmapHeader(ByteReader(data), picture);
        if (kind == "CMAP") ReadColors(data, picture);
        if (kind == "CAMG") picture.viewMode = ByteReader(data).BigLong();
        if (kind == "BODY") picture.body = data;
    }
    if (picture.body.empty() || picture.planes == 0) throw ImagingError{kImagingDamaged};
    if (picture.planes > 8 && picture.planes != 24) throw ImagingError{kImagingUnsupportedBits};
    return picture;
}

void UnpackRow(ByteReader& reader, uint8_t* row, size_t rowBytes) {
    for (size_t at = 0; at < rowBytes;) {
        const int byte = reader.Byte(), code = byte < 128 ? byte : byte - 256;
        if (code == -128) continue;
        const size_t count = std::min<size_t>(size_t(code < 0 ? 1 - code : code + 1), rowBytes - at);
        if (code < 0)
            std::fill_n(row + at, count, reader.Byte());
        else
            std::ranges::copy(reader.Take(count), row + at);
        at += count;
    }
}

// Half-brite pictures have the palette's colours again at half their brightness.
void AddHalfBrite(IffPicture& picture) {
    for (int i = 0; i < 32; ++i) {
        const RGBQUAD& color = picture.colors[i];
        picture.colors[i + 32] = {BYTE(color.rgbBlue / 2), BYTE(color.rgbGreen / 2), BYTE(color.rgbRed / 2),
                                  0};
    }
}

// Each pixel takes a colour of the palette, or its left neighbour's with one component changed.
void HoldAndModify(const IffPicture& picture, const std::vector<uint32_t>& values, uint8_t* row) {
    const int bits = picture.planes - 2;
    const uint32_t mask = (1u << bits) - 1;
    uint8_t color[3] = {picture.colors[0].rgbBlue, picture.colors[0].rgbGreen, picture.colors[0].rgbRed};
    for (const uint32_t value : values) {
        const uint32_t part = value & mask;
        const uint8_t level = uint8_t(part * 255 / mask);
        switch (value >> bits) {
        case 0:
            color[0] = picture.colors[part].rgbBlue;
            color[1] = picture.colors[part].rgbGreen;
            color[2] = picture.colors[part].rgbRed;
            break;
        case 1:
            color[0] = level;
            break;
        case 2:
            color[2] = level;
            break;
        case 3:
            color[1] = level;
            break;
        }
        row = std::copy_n(color, 3, row);
    }
}

class AmigaIffPicture : public PictureSource {
public:
    explicit AmigaIffPicture(FileBytes bytes) : iff(ReadChunks(bytes)), reader(iff.body) {
        SetSize(iff.width, iff.height);
        if (iff.viewMode & kHalfBrite && iff.planes == 6) AddHalfBrite(iff);
        isHeld = iff.viewMode & kHoldAndModify && (iff.planes == 6 || iff.planes == 8);
        header.biBitCount = isHeld || iff.planes == 24 ? 24 : 8;
        if (header.biBitCount == 8) header.biClrUsed = 256;
        std::ranges::copy(iff.colors, colors);
        if (iff.colorCount == 0)
            for (int i = 0, last = (1 << std::min(iff.planes, 8)) - 1; i <= last; ++i)
                std::memset(&colors[i], i * 255 / last, 3);

        const size_t width = size_t(iff.width);
        lineBytes = iff.isChunky ? (width + 1) / 2 * 2 : (width + 15) / 16 * 2;
        lines.resize(lineBytes * size_t(iff.isChunky ? 1 : iff.planes + (iff.masking == 1)));
        values.resize(width);
        row.resize(width * header.biBitCount / 8);
    }

    uint8_t* Row(int32_t) override {
        for (size_t line = 0; line < lines.size(); line += lineBytes) {
            if (iff.isPacked)
                UnpackRow(reader, &lines[line], lineBytes);
            else
                std::ranges::copy(reader.Take(lineBytes), &lines[line]);
        }
        JoinPlanes();
        if (isHeld)
            HoldAndModify(iff, values, row.data());
        else if (iff.planes == 24)
            for (size_t x = 0; x < values.size(); ++x) // red has the lowest planes
                for (size_t part = 0; part < 3; ++part)
                    row[x * 3 + part] = uint8_t(values[x] >> (16 - part * 8));
        else
            std::ranges::copy(values, row.begin());
        return row.data();
    }

private:
    void JoinPlanes() {
        for (size_t x = 0; x < values.size(); ++x) {
            values[x] = iff.isChunky ? lines[x] : 0;
            for (int plane = 0; plane < iff.planes && !iff.isChunky; ++plane)
                values[x] |= uint32_t(lines[size_t(plane) * lineBytes + x / 8] >> (7 - x % 8) & 1) << plane;
        }
    }

    IffPicture iff;
    ByteReader reader;
    bool isHeld;
    size_t lineBytes;
    std::vector<uint8_t> lines, row;
    std::vector<uint32_t> values; // of the pixels
};
} // namespace

std::unique_ptr<PictureSource> ReadAmigaIff(FileBytes bytes) {
    return std::make_unique<AmigaIffPicture>(bytes);
}

namespace {
void PutBig(std::vector<uint8_t>& bytes, uint32_t value, int count) {
    while (count-- > 0) bytes.push_back(uint8_t(value >> (count * 8)));
}
void PutText(std::vector<uint8_t>& bytes, std::string_view text) {
    bytes.insert(bytes.end(), text.begin(), text.end());
}

void PackRow(std::vector<uint8_t>& bytes, FileBytes row) {
    const auto runAt = [&](size_t at) {
        size_t end = at + 1;
        while (end < row.size() && row[end] == row[at] && end - at < 128) ++end;
        return end - at;
    };
    for (size_t at = 0; at < row.size();) {
        if (const size_t run = runAt(at); run > 2) {
            bytes.push_back(uint8_t(1 - int(run)));
            bytes.push_back(row[at]);
            at += run;
            continue;
        }
        size_t end = at + 1;
        while (end < row.size() && end - at < 128 && runAt(end) <= 2) ++end;
        bytes.push_back(uint8_t(end - at - 1));
        bytes.insert(bytes.end(), row.begin() + ptrdiff_t(at), row.begin() + ptrdiff_t(end));
        at = end;
    }
}
} // namespace

std::vector<uint8_t> WriteAmigaIff(const PictureOut& picture) {
    if (picture.header.biBitCount != 24) throw ImagingError{kImagingUnsupportedBits};
    const size_t width = size_t(picture.header.biWidth);
    const uint32_t height = uint32_t(picture.header.biHeight);

    std::vector<uint8_t> body;
    std::vector<uint8_t> row(picture.RowBytes());
    std::vector<uint8_t> line((width + 15) / 16 * 2);
    for (uint32_t y = 0; y < height; ++y) {
        picture.Take(row, int32_t(y));
        for (int plane = 0; plane < 24; ++plane) {
            std::ranges::fill(line, uint8_t(0));
            for (size_t x = 0; x < width; ++x)
                line[x / 8] |=
                    uint8_t((row[x * 3 + 2 - size_t(plane) / 8] >> (plane % 8) & 1) << (7 - x % 8));
            PackRow(body, line);
        }
    }

    std::vector<uint8_t> bytes;
    PutText(bytes, "FORM");
    PutBig(bytes, uint32_t(4 + 8 + 20 + 8 + body.size() + (body.size() & 1)), 4);
    PutText(bytes, "ILBMBMHD");
    PutBig(bytes, 20, 4);
    PutBig(bytes, uint32_t(width), 2);
    PutBig(bytes, height, 2);
    PutBig(bytes, 0, 4);      // its place
    PutBig(bytes, 24, 1);     // planes
    PutBig(bytes, 0, 1);      // no mask
    PutBig(bytes, 1, 1);      // run lengths
    PutBig(bytes, 0, 3);      // unused, no transparent colour
    PutBig(bytes, 0x0A0A, 2); // square pixels
    PutBig(bytes, uint32_t(width), 2);
    PutBig(bytes, height, 2);
    PutText(bytes, "BODY");
    PutBig(bytes, uint32_t(body.size()), 4);
    bytes.insert(bytes.end(), body.begin(), body.end());
    if (body.size() & 1) bytes.push_back(0);
    return bytes;
}
