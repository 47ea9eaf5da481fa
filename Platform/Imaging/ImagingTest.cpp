#include "Platform/Imaging/Imaging.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <unistd.h>
#include <vector>

namespace {
struct Bitmap {
    BITMAPINFOHEADER header{};
    std::vector<RGBQUAD> colors = std::vector<RGBQUAD>(256);
    std::vector<uint8_t> rows;    // without padding
    std::vector<uint8_t> opacity; // empty for opaque pictures
    int32_t failAt = -1;

    size_t RowBytes() const { return (size_t(header.biWidth) * header.biBitCount + 7) / 8; }
    // What a person sees of a pixel.
    uint32_t ColorAt(size_t x, size_t y) const {
        const uint8_t* row = &rows[y * RowBytes()];
        if (header.biBitCount == 24) return row[x * 3] | row[x * 3 + 1] << 8 | row[x * 3 + 2] << 16;
        const size_t bits = header.biBitCount, bit = x * bits;
        const RGBQUAD& color = colors[size_t(row[bit / 8] >> (8 - bits - bit % 8) & ((1 << bits) - 1))];
        return color.rgbBlue | color.rgbGreen << 8 | color.rgbRed << 16;
    }
};

int32_t TakeHeader(void* context, const BITMAPINFOHEADER* header, const uint8_t* colors) {
    auto& bitmap = *static_cast<Bitmap*>(context);
    bitmap.header = *header;
    std::memcpy(bitmap.colors.data(), colors, 4 * header->biClrUsed);
    return 0;
}
int32_t TakeRow(void* context, uint8_t* row, int32_t number, uint8_t* opacity) {
    auto& bitmap = *static_cast<Bitmap*>(context);
    EXPECT_EQ(bitmap.rows.size(), size_t(number) * bitmap.RowBytes());
    bitmap.rows.insert(bitmap.rows.end(), row, row + bitmap.RowBytes());
    if (opacity) bitmap.opacity.insert(bitmap.opacity.end(), opacity, opacity + bitmap.header.biWidth);
    return number == bitmap.failAt ? -18 : 0;
}
int32_t GiveHeader(void* context, BITMAPINFOHEADER* header, uint8_t* colors) {
    const auto& bitmap = *static_cast<Bitmap*>(context);
    *header = bitmap.header;
    std::memcpy(colors, bitmap.colors.data(), 1024);
    return 0;
}
int32_t GiveRow(void* context, uint8_t* row, int32_t number, uint8_t* opacity) {
    const auto& bitmap = *static_cast<Bitmap*>(context);
    std::memcpy(row, &bitmap.rows[size_t(number) * bitmap.RowBytes()], bitmap.RowBytes());
    const size_t width = size_t(bitmap.header.biWidth);
    if (opacity) std::memcpy(opacity, &bitmap.opacity[size_t(number) * width], width);
    return 0;
}

Bitmap Pattern(WORD bits) {
    Bitmap bitmap;
    bitmap.header = {sizeof(BITMAPINFOHEADER),    37, 11, 1, bits, 0, 0, 11811, 11811,
                     bits == 24 ? 0 : 1u << bits, 0};
    if (bits == 1) bitmap.colors[0] = {255, 255, 255, 0};
    if (bits == 8)
        for (int i = 0; i < 256; ++i) bitmap.colors[size_t(i)] = {BYTE(i), BYTE(255 - i), BYTE(i * 7), 0};
    for (size_t i = 0; i < bitmap.RowBytes() * 11; ++i) bitmap.rows.push_back(uint8_t(i * i / 3));
    return bitmap;
}

class OpenFile {
public:
    OpenFile() = default;
    explicit OpenFile(const std::string& bytes) {
        std::fwrite(bytes.data(), 1, bytes.size(), file);
        std::fflush(file);
    }
    ~OpenFile() { std::fclose(file); }
    operator int32_t() const { return fileno(file); }

private:
    std::FILE* file = std::tmpfile();
};

int32_t FirstError() {
    int32_t code;
    ReadLibraryErrorCode(0, nullptr, 0, nullptr, &code, nullptr, nullptr);
    ClearLibraryErrors();
    return code;
}
} // namespace

TEST(Imaging, WhatIsWrittenReadsTheSame) {
    const struct {
        int32_t format;
        WORD bits;
    } cases[] = {
        {kImagingBmp, 1},
        {kImagingBmp, 8},
        {kImagingBmp, 24},
        {kImagingBmp | kBmpCompressed << 16, 8},
        {kImagingPng, 1},
        {kImagingPng, 8},
        {kImagingPng, 24},
        {kImagingTiff, 1},
        {kImagingTiff, 8},
        {kImagingTiff, 24},
        {kImagingTiff | kTiffRle << 16, 24},
        {kImagingTiff | kTiffHuffman << 16, 1},
        {kImagingTiff | kTiffGroup3 << 16, 1},
        {kImagingTiff | kTiffGroup4 << 16, 1},
        {kImagingTiff | kTiffLzw << 16, 24},
        {kImagingPcx, 1},
        {kImagingPcx, 8},
        {kImagingPcx, 24},
        {kImagingDcx, 8},
        {kImagingDcx, 24},
        {kImagingTarga, 8},
        {kImagingTarga, 24},
        {kImagingCals, 1},
        {kImagingAmigaIff, 24},
    };
    for (const auto& [format, bits] : cases) {
        SCOPED_TRACE(testing::Message() << "format " << (format & 0xFFFF) << " option " << (format >> 16)
                                        << ", " << bits << " bits");
        Bitmap written = Pattern(bits);
        const OpenFile file;
        ASSERT_EQ(WriteImageWithCallbacks(file, 1, 0, format, GiveRow, GiveHeader, &written), 0)
            << FirstError();

        int32_t found = 0, pages = 0;
        BITMAPINFOHEADER header;
        EXPECT_EQ(ReadFileInfo(file, 0, 1, &found, nullptr, &header), 0);
        EXPECT_EQ(found, format & 0xFFFF);
        EXPECT_EQ(header.biWidth, 37);
        EXPECT_EQ(CountFilePages(file, 0, &pages), 0);
        EXPECT_EQ(pages, 1);

        Bitmap read;
        ASSERT_EQ(ReadImageWithCallbacks(file, 0, 1, 0, TakeRow, TakeHeader, &read), 0) << FirstError();
        EXPECT_EQ(read.header.biBitCount, bits);
        ASSERT_EQ(read.header.biHeight, 11);
        for (size_t y = 0; y < 11; ++y)
            for (size_t x = 0; x < 37; ++x)
                ASSERT_EQ(read.ColorAt(x, y), written.ColorAt(x, y)) << x << ", " << y;
    }
}

TEST(Imaging, TransparencyAndLabAreKept) {
    const struct {
        int32_t format;
        WORD bits;
        bool hasOpacity, isLab, isGrey;
    } cases[] = {
        {kImagingPng, 24, true, false, false},   {kImagingPng, 8, true, false, false},
        {kImagingPng, 8, true, false, true},     {kImagingPng, 1, true, false, false},
        {kImagingTiff, 24, true, false, false},  {kImagingTiff, 8, true, false, false},
        {kImagingTiff, 8, true, false, true},    {kImagingTiff, 1, true, false, false},
        {kImagingTarga, 24, true, false, false}, {kImagingTarga, 8, true, false, true},
        {kImagingTiff, 24, false, true, false},  {kImagingTiff, 24, true, true, false},
    };
    for (const auto& [format, bits, hasOpacity, isLab, isGrey] : cases) {
        SCOPED_TRACE(testing::Message() << "format " << format << ", " << bits << " bits");
        Bitmap written = Pattern(bits);
        if (isLab) written.header.biCompression = kImagingLab;
        for (int i = 0; isGrey && i < 256; ++i) std::memset(&written.colors[size_t(i)], i, 3);
        for (int i = 0; hasOpacity && i < 37 * 11; ++i) written.opacity.push_back(uint8_t(i * 3));
        const OpenFile file;
        ASSERT_EQ(WriteImageWithCallbacks(file, 1, hasOpacity, format, GiveRow, GiveHeader, &written), 0);
        Bitmap read;
        ASSERT_EQ(ReadImageWithCallbacks(file, 0, 1, 0, TakeRow, TakeHeader, &read), 0) << FirstError();
        EXPECT_EQ(read.header.biCompression, written.header.biCompression);
        EXPECT_EQ(read.opacity, written.opacity);
        for (size_t i = 0; i < 37 * 11; ++i)
            ASSERT_EQ(read.ColorAt(i % 37, i / 37), written.ColorAt(i % 37, i / 37)) << i;
    }
}

// GIF files have no half-transparent pixels: those that are mostly opaque are laid on white.
TEST(Imaging, GifPicturesHaveHoles) {
    for (const WORD bits : {1, 8, 24}) {
        SCOPED_TRACE(bits);
        Bitmap written = Pattern(bits);
        if (bits == 8)
            for (int i = 0; i < 256; ++i) std::memset(&written.colors[size_t(i)], i & 0xF0, 3);
        if (bits == 24)
            for (uint8_t& part : written.rows) part &= 0x80;
        constexpr uint8_t kOpacities[] = {255, 0, 127, 128, 255};
        for (size_t i = 0; i < 37 * 11; ++i) written.opacity.push_back(kOpacities[i % 5]);
        const OpenFile file;
        ASSERT_EQ(WriteImageWithCallbacks(file, 1, 1, kImagingGif, GiveRow, GiveHeader, &written), 0);
        Bitmap read;
        ASSERT_EQ(ReadImageWithCallbacks(file, 0, 1, 0, TakeRow, TakeHeader, &read), 0) << FirstError();
        ASSERT_EQ(read.opacity.size(), written.opacity.size());
        for (size_t i = 0; i < 37 * 11; ++i) {
            const int opacity = written.opacity[i];
            EXPECT_EQ(read.opacity[i], opacity < 128 ? 0 : 255) << i;
            for (int shift = 0; opacity >= 128 && shift < 24; shift += 8) {
                const int was = written.ColorAt(i % 37, i / 37) >> shift & 255;
                const int seen = 255 - (255 - was) * opacity / 255;
                EXPECT_NEAR(int(read.ColorAt(i % 37, i / 37) >> shift & 255), seen, 1) << i;
            }
        }
    }
}

std::string BytesOf(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST(Imaging, FilesOfAllKindsAreRead) {
    const struct {
        const char *options, *extension;
        WORD bits;
    } cases[] = {
        {"-interlace Line", "png", 24},
        {"-interlace Line -monochrome", "png", 1},
        {"-depth 16", "png", 24},
        {"-colors 12 -type Palette", "png", 4},
        {"-colors 4 -colorspace Gray", "png", 8},
        {"-depth 16", "tif", 24},
        {"-depth 16 -endian MSB -compress LZW", "tif", 24},
        {"-depth 16 -colorspace Gray", "tif", 8},
        {"-compress JPEG", "tif", 24},
        {"-compress Zip -interlace Plane", "tif", 24},
        {"-define tiff:tile=true", "tif", 24},
        {"-colorspace CMYK", "tif", 32},
        {"-colorspace CMYK -depth 16", "tif", 32},
        {"-colors 12 -type Palette", "bmp", 4},
        {"-colors 100 -type Palette", "bmp", 8},
        {"-interlace Line", "jpg", 24},
        {"-colors 100 -type Palette", "pcx", 8},
        {"-monochrome", "pcx", 1},
        {"-compress RLE", "pcx", 24},
        {"-compress None", "pcx", 24},
        {"", "dcx", 24},
    };
    const std::string folder = testing::TempDir() + "kinds-" + std::to_string(getpid()) + '/';
    std::filesystem::create_directory(folder);
    const auto pathOf = [&](const auto& each) {
        return folder + std::to_string(&each - cases) + '.' + each.extension;
    };
    // GraphicsMagick makes the files and says what it sees in them, in one run, since its start takes long.
    std::ofstream script(folder + "script");
    for (const auto& each : cases)
        script << "convert -size 31x17 plasma:tomato-steelblue " << each.options << ' ' << pathOf(each)
               << "\nconvert " << pathOf(each) << " -depth 8 " << (each.bits == 32 ? "CMYK:" : "RGB:")
               << pathOf(each) << ".samples\n";
    script.close();
    ASSERT_EQ(std::system(("gm batch -stop-on-error on -prompt off " + folder + "script").c_str()), 0);

    for (const auto& each : cases) {
        const WORD bits = each.bits;
        SCOPED_TRACE(std::string(each.extension) + ' ' + each.options);
        const std::string expected = BytesOf(pathOf(each) + ".samples");
        Bitmap read;
        EXPECT_EQ(
            ReadImageWithCallbacks(OpenFile(BytesOf(pathOf(each))), 0, 1, 0, TakeRow, TakeHeader, &read), 0);
        ASSERT_EQ(read.header.biBitCount, bits);
        const size_t planes = bits == 32 ? 4 : 3;
        ASSERT_EQ(expected.size(), 31 * 17 * planes);
        for (size_t i = 0; i < expected.size(); ++i) {
            const size_t x = i / planes % 31, y = i / planes / 31;
            const int sample = bits == 32 ? read.rows[i] : int(read.ColorAt(x, y) >> 8 * (2 - i % 3) & 255);
            ASSERT_NEAR(sample, uint8_t(expected[i]), 1) << x << ", " << y;
        }
    }
    std::filesystem::remove_all(folder);
}

namespace {
// A folder for the files that other programs make.
class MadeByOthers : public testing::Test {
protected:
    ~MadeByOthers() override { std::filesystem::remove_all(folder); }

    std::string Make(const std::string& commands, const std::string& name) const {
        EXPECT_EQ(std::system(("mkdir -p " + folder + " && cd " + folder + " && " + commands).c_str()), 0)
            << commands;
        return BytesOf(folder + name);
    }
    static Bitmap Read(const std::string& bytes) {
        Bitmap read;
        EXPECT_EQ(ReadImageWithCallbacks(OpenFile(bytes), 0, 1, 0, TakeRow, TakeHeader, &read), 0);
        return read;
    }
    static bool LookAlike(const Bitmap& a, const Bitmap& b) {
        if (a.header.biWidth != b.header.biWidth || a.header.biHeight != b.header.biHeight) return false;
        for (size_t y = 0; y < size_t(a.header.biHeight); ++y)
            for (size_t x = 0; x < size_t(a.header.biWidth); ++x)
                if (a.ColorAt(x, y) != b.ColorAt(x, y)) return false;
        return true;
    }

    const std::string folder = testing::TempDir() + "others-" + std::to_string(getpid()) + '/';
    const std::string plain =
        Make("gm convert -size 13x7 plasma:tomato-steelblue -depth 8 plain.tif", "plain.tif");
};
} // namespace

TEST_F(MadeByOthers, PicturesAreTurnedAsTheirOrientationSays) {
    for (const std::string kind : {"", "-monochrome", "-define tiff:tile=true"})
        for (int orientation = 2; orientation <= 8; ++orientation) {
            const std::string turned =
                Make("gm convert plain.tif " + kind + " a.tif && tiffset -s 274 " +
                         std::to_string(orientation) + " a.tif && gm convert a.tif -auto-orient upright.bmp",
                     "a.tif");
            EXPECT_TRUE(LookAlike(Read(turned), Read(BytesOf(folder + "upright.bmp"))))
                << kind << orientation;
        }

    // As a phone that is held upright says it: the left column is the lowest row, and 300 dots make an inch.
    std::string photo = Make("gm convert plain.tif a.jpg", "a.jpg");
    const Bitmap stored = Read(photo);
    photo[13] = 0; // the unit of its other resolution
    photo.insert(2, std::string("\xFF\xE1\0\x3E"
                                "Exif\0\0MM\0*\0\0\0\x08\0\3\1\x12\0\3\0\0\0\1\0\6\0\0"
                                "\1\x1A\0\5\0\0\0\1\0\0\0\x2E\1\x1B\0\5\0\0\0\1\0\0\0\x2E\0\0\1\x2C\0\0\0\1",
                                64));
    const Bitmap shown = Read(photo);
    ASSERT_EQ(shown.header.biWidth, 7);
    EXPECT_EQ(shown.ColorAt(0, 3), stored.ColorAt(3, 6));
    EXPECT_EQ(shown.header.biXPelsPerMeter, 11811);

    // The same notes in a PNG file, behind its header.
    std::string png = Make("gm convert plain.tif a.png", "a.png");
    png.insert(33, std::string("\0\0\0\x1A"
                               "eXIfMM\0*\0\0\0\x08\0\1\1\x12\0\3\0\0\0\1\0\6\0\0\0\0\0\0"
                               "\xD6\x67\x4B\x69",
                               38));
    EXPECT_TRUE(LookAlike(Read(png), Read(Make("gm convert plain.tif -rotate 90 b.bmp", "b.bmp"))));

    std::string targa =
        Make("gm convert plain.tif -compress RLE a.tga && gm convert plain.tif -flop b.bmp", "a.tga");
    targa[17] |= 0x10;
    EXPECT_TRUE(LookAlike(Read(targa), Read(BytesOf(folder + "b.bmp"))));

    // A red pixel and a blue one, in a kind that few programs write.
    for (const bool isTopDown : {false, true}) {
        std::string rare("\0\0\2\0\0\0\0\0\0\0\0\0\1\0\2\0\x10\0\0\x7C\x1F\0", 22);
        rare[17] = isTopDown ? 0x20 : 0;
        EXPECT_EQ(Read(rare).ColorAt(0, 0), isTopDown ? 0xFF0000u : 0x0000FFu);
    }
}

TEST_F(MadeByOthers, OddButCommonFilesAreReadRightly) {
    EXPECT_TRUE(LookAlike(Read(Make("tiffcp -8 plain.tif big.tif", "big.tif")), Read(plain)));

    std::string bitmap =
        Make("gm convert plain.tif -colors 40 -type Palette -compress None BMP3:a.bmp", "a.bmp");
    const Bitmap right = Read(bitmap);
    bitmap.replace(10, 2, std::string("\x36\0", 2));
    EXPECT_TRUE(LookAlike(Read(bitmap), right));

    const Bitmap untagged = Read(Make(
        "gm convert plain.tif -matte -operator Opacity Assign 100% a.tif && tiffset -u 338 a.tif", "a.tif"));
    EXPECT_EQ(untagged.opacity, std::vector<uint8_t>(size_t(13) * 7, 0));

    const Bitmap greys = Read(std::string("\0\0\x0B\0\0\0\0\0\0\0\0\0\3\0\1\0\x10\x08"
                                          "\x81\x10\x20\0\x30\x40",
                                          24));
    EXPECT_EQ(greys.rows, (std::vector<uint8_t>{0x10, 0x10, 0x30}));
    EXPECT_EQ(greys.opacity, (std::vector<uint8_t>{0x20, 0x20, 0x40}));
}

TEST_F(MadeByOthers, AFaxThatIsDamagedInTheMiddleIsRefused) {
    std::string fax =
        Make("gm convert plain.tif -resize 200x200! -monochrome -compress Group4 a.tif", "a.tif");
    fax.replace(fax.size() / 3, 6, "\x02\x01\x02\x01\x02\x01");
    Bitmap read;
    EXPECT_NE(ReadImageWithCallbacks(OpenFile(fax), 0, 1, 0, TakeRow, TakeHeader, &read), 0);
    EXPECT_EQ(FirstError(), kImagingDamaged);
}

// Programs leave the fourth byte of such pixels empty, which isn't to make them transparent.
TEST(Imaging, PicturesWithAnUnusedByteAreOpaque) {
    const std::string pixels("\1\2\3\0\4\5\6\0", 8);
    std::string targa(18, '\0'), bmp(54, '\0');
    targa[2] = 2;
    targa[12] = 2;
    targa[14] = 1;
    targa[16] = 32;
    BITMAPINFOHEADER header{sizeof(BITMAPINFOHEADER), 2, 1, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    bmp.replace(0, 2, "BM");
    bmp[10] = 54;
    bmp.replace(14, sizeof header, reinterpret_cast<const char*>(&header), sizeof header);
    for (const std::string& start : {targa, bmp}) {
        Bitmap read;
        ASSERT_EQ(ReadImageWithCallbacks(OpenFile(start + pixels), 0, 1, 0, TakeRow, TakeHeader, &read), 0);
        EXPECT_EQ(read.rows, (std::vector<uint8_t>{1, 2, 3, 4, 5, 6}));
        EXPECT_TRUE(read.opacity.empty());
    }
}

// Reading it as it says would need some 25 GB.
TEST(Imaging, SixteenBitsReachFromBlackToWhite) {
    constexpr DWORD kMasked = 3, kMasks[] = {0xF800, 0x7E0, 0x1F};
    const std::string masks(reinterpret_cast<const char*>(kMasks), sizeof kMasks);
    const struct {
        DWORD compression;
        std::string masks, pixels;
    } cases[] = {{BI_RGB, "", "\xFF\x7F\xE0\x03"}, {kMasked, masks, "\xFF\xFF\xE0\x07"}};
    for (const auto& [compression, between, pixels] : cases) {
        std::string bmp(54, '\0');
        const BITMAPINFOHEADER header{sizeof header, 2, 1, 1, 16, compression, 0, 0, 0, 0, 0};
        bmp.replace(0, 2, "BM");
        bmp[10] = char(54 + between.size());
        bmp.replace(14, sizeof header, reinterpret_cast<const char*>(&header), sizeof header);
        const OpenFile file(bmp + between + pixels);
        Bitmap read;
        ASSERT_EQ(ReadImageWithCallbacks(file, 0, 1, 0, TakeRow, TakeHeader, &read), 0);
        EXPECT_EQ(read.rows, (std::vector<uint8_t>{255, 255, 255, 0, 255, 0}));
    }
}

TEST(Imaging, ASmallFileHoldsNoHugePicture) {
    const std::string path = testing::TempDir() + "huge-" + std::to_string(getpid()) + ".jpg";
    ASSERT_EQ(std::system(("gm convert -size 20x13 xc:red -interlace Line " + path).c_str()), 0);
    std::string bytes = BytesOf(path);
    std::remove(path.c_str());
    const size_t start = bytes.find("\xFF\xC2");
    ASSERT_NE(start, std::string::npos);
    bytes.replace(start + 5, 4, "\xFF\xF0\xFF\xF0");
    Bitmap read;
    EXPECT_NE(ReadImageWithCallbacks(OpenFile(bytes), 0, 1, 0, TakeRow, TakeHeader, &read), 0);
    EXPECT_EQ(FirstError(), kImagingDamaged);
    const std::string frame("GIF89a\1\0\1\0\x80\0\0\0\0\0\1\1\1,\0\0\0\0\x48\x71\x48\x71\0\2\2\x4C\1\0;", 35);
    EXPECT_NE(ReadImageWithCallbacks(OpenFile(frame), 0, 1, 0, TakeRow, TakeHeader, &read), 0);
    EXPECT_EQ(FirstError(), kImagingDamaged) << "there is memory enough";
}

TEST(Imaging, IconsAreCountedThoughTheyAreCutOff) {
    int32_t count = 0;
    const OpenFile file(std::string("\0\0\1\0\2\0", 6) + std::string(32, '\1'));
    EXPECT_EQ(CountFilePages(file, 0, &count), 0);
    EXPECT_EQ(count, 2);
}

TEST(Imaging, SmallerCopiesAndMasksAreNoPages) {
    struct Entry {
        uint32_t tag, type, value;
    };
    constexpr uint32_t kShort = 3, kLong = 4;
    constexpr Entry kPage{254, kLong, 0}, kSmaller{254, kLong, 1}, kMask{254, kLong, 4},
        kShortSmaller{254, kShort, 1}, kOldPage{255, kShort, 3}, kOldSmaller{255, kShort, 2};
    const struct {
        std::vector<Entry> kinds;
        std::vector<LONG> pages; // how wide they are: a pixel more for each picture
        bool isBigEndian = false;
    } cases[] = {{{kPage, kSmaller, kMask}, {1}}, {{kSmaller, kPage, kMask, kPage}, {2, 4}},
                 {{kSmaller, kSmaller}, {1, 2}},  {{kPage, kSmaller, kPage, kShortSmaller}, {1, 3}, true},
                 {{kOldSmaller, kOldPage}, {2}},  {{kOldSmaller, kOldPage}, {2}, true}};
    for (const auto& [kinds, pages, isBigEndian] : cases) {
        std::string tiff;
        const auto add = [&, isBig = isBigEndian](uint32_t value, uint32_t bytes) {
            for (uint32_t i = 0; i < bytes; ++i) tiff += char(value >> 8 * (isBig ? bytes - 1 - i : i));
        };
        tiff = isBigEndian ? "MM" : "II";
        add(42, 2);
        add(8, 4);
        for (uint32_t i = 1; i <= kinds.size(); ++i) {
            const Entry entries[] = {kinds[i - 1],     {256, kLong, i}, {257, kLong, 1}, {258, kShort, 8},
                                     {262, kShort, 1}, {273, kLong, 0}, {279, kLong, i}};
            add(std::size(entries), 2);
            for (const auto& [tag, type, value] : entries) {
                add(tag, 2);
                add(type, 2);
                add(1, 4);
                add(value, type == kShort ? 2 : 4);
                add(0, type == kShort ? 2 : 0);
            }
            add(i < kinds.size() ? uint32_t(tiff.size() + 4) : 0, 4);
        }
        const OpenFile file(tiff);
        int32_t count = 0, format;
        EXPECT_EQ(CountFilePages(file, 0, &count), 0);
        ASSERT_EQ(size_t(count), pages.size());
        for (int32_t page = 1; page <= count; ++page) {
            BITMAPINFOHEADER header{};
            EXPECT_EQ(ReadFileInfo(file, 0, page, &format, nullptr, &header), 0) << FirstError();
            EXPECT_EQ(header.biWidth, pages[size_t(page - 1)]);
        }
    }
}

TEST(Imaging, OldFormatsAreRead) {
    const auto text = [](std::initializer_list<int> bytes) {
        return std::string(bytes.begin(), bytes.end());
    };
    const std::string gem =
        text({0, 1, 0, 8, 0, 1, 0, 2, 0, 85, 0, 85, 0, 16, 0, 3}) + // 16 by 3, 2-byte patterns
        text({0, 0, 255, 2, 0x80, 2, 0xF0, 0x0F}) +                 // twice these plain bytes
        text({0, 1, 0xAA, 0x55});                                   // a pattern once
    const std::string msp1 = "DanM" + text({16, 0, 1, 0}) + std::string(24, '\0') + text({0x0F, 0xF0});
    const std::string msp2 = "LinS" + text({16, 0, 2, 0}) + std::string(24, '\0') + text({3, 0, 3, 0}) +
                             text({0, 2, 0xFF, 2, 0x0F, 0xF0});
    const struct {
        const char* name;
        std::string file;
        std::vector<int> blackBits; // row by row
    } cases[] = {
        {"GEM IMG", gem, {0xF00F, 0xF00F, 0xAA55}},
        {"Microsoft Paint 1", msp1, {0xF00F}},
        {"Microsoft Paint 2", msp2, {0x0000, 0xF00F}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        Bitmap read;
        ASSERT_EQ(ReadImageWithCallbacks(OpenFile(each.file), 0, 1, 0, TakeRow, TakeHeader, &read), 0)
            << FirstError();
        for (size_t y = 0; y < each.blackBits.size(); ++y) {
            int black = 0;
            for (size_t x = 0; x < 16; ++x) black = black << 1 | (read.ColorAt(x, y) == 0);
            EXPECT_EQ(black, each.blackBits[y]);
        }
        Bitmap cut;
        EXPECT_EQ(ReadImageWithCallbacks(OpenFile(each.file.substr(0, each.file.size() - 1)), 0, 1, 0,
                                         TakeRow, TakeHeader, &cut),
                  1);
        EXPECT_EQ(FirstError(), kImagingDamaged);
    }
}

TEST(Imaging, PhotographsKeepTheirLookAndResolution) {
    for (const WORD bits : {8, 24}) {
        Bitmap written = Pattern(bits);
        for (int i = 0; bits == 8 && i < 256; ++i) std::memset(&written.colors[size_t(i)], i, 3);
        for (size_t i = 0; i < written.rows.size(); ++i)
            written.rows[i] = uint8_t(i % written.RowBytes() * 2); // smooth, as photographs are
        const OpenFile file;
        ASSERT_EQ(WriteImageWithCallbacks(file, 1, 0, kImagingJpeg | 95 << 16, GiveRow, GiveHeader, &written),
                  0)
            << FirstError();
        Bitmap read;
        ASSERT_EQ(ReadImageWithCallbacks(file, 0, 1, 0, TakeRow, TakeHeader, &read), 0) << FirstError();
        EXPECT_EQ(read.header.biBitCount, bits);
        EXPECT_EQ(read.header.biXPelsPerMeter, 11811);
        ASSERT_EQ(read.rows.size(), written.rows.size());
        for (size_t i = 0; i < read.rows.size(); ++i) ASSERT_NEAR(read.rows[i], written.rows[i], 12) << i;

        const off_t end = lseek(file, 0, SEEK_END);
        ASSERT_EQ(ftruncate(file, end - 2), 0);
        Bitmap withoutEndMarker;
        ASSERT_EQ(ReadImageWithCallbacks(file, 0, 1, 0, TakeRow, TakeHeader, &withoutEndMarker), 0);
        EXPECT_EQ(withoutEndMarker.rows, read.rows);

        ASSERT_EQ(ftruncate(file, end / 2), 0);
        Bitmap cut;
        EXPECT_NE(ReadImageWithCallbacks(file, 0, 1, 0, TakeRow, TakeHeader, &cut), 0);
        EXPECT_EQ(FirstError(), kImagingDamaged);
    }
}

TEST(Imaging, FailuresSayWhy) {
    int32_t format;
    EXPECT_NE(ReadFileInfo(OpenFile("nothing of the kind"), 0, 1, &format, nullptr, nullptr), 0);
    EXPECT_EQ(FirstError(), kImagingWrongFormat);

    Bitmap picture = Pattern(24);
    const OpenFile file;
    EXPECT_NE(
        WriteImageWithCallbacks(file, 1, 0, kImagingTiff | kTiffGroup4 << 16, GiveRow, GiveHeader, &picture),
        0);
    EXPECT_EQ(FirstError(), kImagingUnsupportedBits);

    ASSERT_EQ(WriteImageWithCallbacks(file, 1, 0, kImagingPng, GiveRow, GiveHeader, &picture), 0);
    Bitmap stopped;
    stopped.failAt = 4;
    EXPECT_NE(ReadImageWithCallbacks(file, 0, 1, 0, TakeRow, TakeHeader, &stopped), 0);
    EXPECT_EQ(FirstError(), -18) << "the callback's own answer";
    EXPECT_EQ(stopped.rows.size(), 5 * stopped.RowBytes());
}

// White and black rows of 1728 pixels, each after its mark.
TEST(Imaging, FaxesHaveTheBitsOfTheirBytesInEitherOrder) {
    const std::string mark = "000000000001", white = "01001101100110101",
                      black = "0011010100000011001010000110111";
    std::string bits;
    for (int i = 0; i < 4; ++i) bits += mark + white + mark + black;
    for (int i = 0; i < 6; ++i) bits += mark;
    bits.resize((bits.size() + 7) / 8 * 8, '0');
    for (const bool isLowestFirst : {false, true}) {
        std::string bytes(128, 'h');
        for (size_t at = 0; at < bits.size(); at += 8) {
            std::string byte = bits.substr(at, 8);
            if (isLowestFirst) byte = {byte.rbegin(), byte.rend()};
            bytes += char(std::stoi(byte, nullptr, 2));
        }
        Bitmap read;
        ASSERT_EQ(ReadImageWithCallbacks(OpenFile(bytes), 0, 1, 0, TakeRow, TakeHeader, &read), 0);
        ASSERT_EQ(read.header.biHeight, 8);
        EXPECT_EQ(read.ColorAt(1727, 6), 0xFFFFFFu);
        EXPECT_EQ(read.ColorAt(1727, 7), 0u);
    }
}

TEST(Imaging, NumbersWithManyZerosAreNoFax) {
    std::string bytes(128, 'h');
    for (int i = 16; i < 400; ++i) bytes += {'\0', char(i % 90), '\0', '\0'};
    int32_t format;
    EXPECT_NE(ReadFileInfo(OpenFile(bytes), 0, 1, &format, nullptr, nullptr), 0);
    EXPECT_EQ(FirstError(), kImagingWrongFormat);
}

TEST(Imaging, IocaPicturesMayLieInRecords) {
    using namespace std::string_literals;
    // 240 dots an inch, 9 x 2 pixels.
    const std::string size = "\x94\x09\0\x09\x60\x09\x60\0\x09\0\2"s, data = "\xFE\x92\0\4\x80\x80\0\0"s;
    const auto file = [&](char coding) {
        return "\x70\0\x91\1\xFF"s + size + "\x95\2"s + coding + "\1\x96\1\1"s + data + "\x93\0\x71\0"s;
    };
    const std::string plain = file(3), half = plain.substr(0, 20), rest = plain.substr(20);
    const auto record = [](const std::string& content) {
        return "\x5A\0"s + char(content.size() + 8) + "\xD3\xEE\xFB\0\0\0"s + content;
    };
    for (const std::string& bytes : {plain, record(half) + record(rest)}) {
        Bitmap read;
        ASSERT_EQ(ReadImageWithCallbacks(OpenFile(bytes), 0, 1, 0, TakeRow, TakeHeader, &read), 0);
        EXPECT_EQ(read.header.biXPelsPerMeter, 9449);
        EXPECT_EQ(read.ColorAt(0, 0), 0u);
        EXPECT_EQ(read.ColorAt(8, 0), 0u);
        EXPECT_EQ(read.ColorAt(8, 1), 0xFFFFFFu);
    }
    Bitmap read;
    EXPECT_NE(ReadImageWithCallbacks(OpenFile(file(1)), 0, 1, 0, TakeRow, TakeHeader, &read), 0);
    EXPECT_EQ(FirstError(), kImagingUnsupportedCoding);
}
