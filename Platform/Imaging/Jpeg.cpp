// JPEG, row by row: photographs are large, and need no memory here beyond a few rows.
#include "Platform/Imaging/Bytes.h"
#include "Platform/Imaging/Samples.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>

#include <jpeglib.h>

#include <jerror.h>

namespace {
// The codec would end the program. It has no resources of its own on the way out.
void EndWork(j_common_ptr codec) {
    throw ImagingError{codec->err->msg_code == JERR_OUT_OF_MEMORY ? kImagingNoMemory : kImagingDamaged};
}
// It goes on with grey where a file was cut off; other oddities do no harm.
void RefuseCutFiles(j_common_ptr codec, int level) {
    const int code = codec->err->msg_code;
    if (level < 0 && (code == JWRN_JPEG_EOF || code == JWRN_HIT_MARKER)) throw ImagingError{kImagingDamaged};
}
// Each scan of a progressive picture goes through all of it, and takes a few bytes only.
void RefuseManyScans(j_common_ptr codec) {
    constexpr int kMostScans = 500;
    if (reinterpret_cast<j_decompress_ptr>(codec)->input_scan_number > kMostScans)
        throw ImagingError{kImagingDamaged};
}
jpeg_error_mgr* SetUp(jpeg_error_mgr& errors) {
    jpeg_std_error(&errors);
    errors.error_exit = EndWork;
    errors.emit_message = RefuseCutFiles;
    return &errors;
}

struct Decoder : jpeg_decompress_struct {
    Decoder() {
        err = SetUp(errors);
        jpeg_create_decompress(this);
        monitor.progress_monitor = RefuseManyScans;
        progress = &monitor;
    }
    ~Decoder() { jpeg_destroy_decompress(this); }
    Decoder(const Decoder&) = delete;
    Decoder& operator=(const Decoder&) = delete;
    jpeg_error_mgr errors;
    jpeg_progress_mgr monitor{};
};

// What a camera says of the picture is laid out as a TIFF file. 0 when the orientation isn't among it.
int OrientationIn(FileBytes marker) try {
    constexpr uint16_t kOrientationTag = 274;
    ByteReader start(marker);
    if (std::memcmp(start.Take(6).data(), "Exif\0", 6) != 0) return 0;
    ByteReader reader = start;
    const bool isBig = start.Take(4)[0] == 'M';
    const auto word = [isBig](ByteReader& from) -> uint32_t {
        return isBig ? from.BigShort() : from.LittleShort();
    };
    const uint32_t first = word(start), second = word(start);
    reader.Take(isBig ? first << 16 | second : second << 16 | first);
    for (uint32_t fields = word(reader); fields > 0; --fields) {
        ByteReader field(reader.Take(12));
        if (word(field) != kOrientationTag) continue;
        field.Take(6); // kind and count
        return int(word(field));
    }
    return 0;
} catch (const ImagingError&) { // the picture itself may be whole
    return 0;
}

class JpegPicture : public PictureSource {
public:
    explicit JpegPicture(FileBytes bytes) {
        jpeg_mem_src(&decoder, bytes.data(), bytes.size());
        jpeg_save_markers(&decoder, JPEG_APP0 + 1, 0xFFFF);
        jpeg_read_header(&decoder, TRUE);
        for (jpeg_saved_marker_ptr marker = decoder.marker_list; marker; marker = marker->next)
            if (const int found = OrientationIn({marker->data, marker->data_length})) orientation = found;
        SetSize(decoder.image_width, decoder.image_height);
        constexpr uint64_t kMostPacked = 1024; // pixels in a byte: a block of 64 takes at least a bit
        if (uint64_t(decoder.image_width) * decoder.image_height / kMostPacked > bytes.size())
            throw ImagingError{kImagingDamaged};
        const int planes = decoder.num_components;
        decoder.out_color_space = planes == 1 ? JCS_GRAYSCALE : planes == 4 ? JCS_CMYK : JCS_EXT_BGR;
        jpeg_start_decompress(&decoder);
        header.biBitCount = WORD(decoder.output_components * 8);
        header.biXPelsPerMeter = PixelsPerMeter(decoder.X_density);
        header.biYPelsPerMeter = PixelsPerMeter(decoder.Y_density);
        if (planes == 1) SetGreys(8);
        row.resize(size_t(decoder.output_width) * size_t(decoder.output_components));
    }

    uint8_t* Row(int32_t) override {
        uint8_t* place = row.data();
        jpeg_read_scanlines(&decoder, &place, 1);
        // Those with this marker store what is left of the paper.
        if (header.biBitCount == 32 && decoder.saw_Adobe_marker)
            std::ranges::transform(row, row.begin(), [](uint8_t ink) { return uint8_t(~ink); });
        return place;
    }

private:
    LONG PixelsPerMeter(int density) const {
        const double perMeter = decoder.density_unit == 1 ? 1 / 0.0254 : decoder.density_unit == 2 ? 100 : 0;
        return LONG(std::lround(density * perMeter));
    }

    Decoder decoder;
    std::vector<uint8_t> row;
};

struct Encoder : jpeg_compress_struct {
    explicit Encoder(int32_t file) : file(file) {
        err = SetUp(errors);
        jpeg_create_compress(this);
        target.init_destination = [](j_compress_ptr codec) { static_cast<Encoder*>(codec)->Restart(); };
        target.empty_output_buffer = [](j_compress_ptr codec) -> boolean {
            Encoder& encoder = *static_cast<Encoder*>(codec);
            WriteBytes(encoder.file, encoder.buffer);
            encoder.Restart();
            return TRUE;
        };
        target.term_destination = [](j_compress_ptr codec) {
            const Encoder& encoder = *static_cast<Encoder*>(codec);
            WriteBytes(
                encoder.file,
                FileBytes(encoder.buffer).first(sizeof encoder.buffer - encoder.target.free_in_buffer));
        };
        dest = &target;
    }
    ~Encoder() { jpeg_destroy_compress(this); }
    Encoder(const Encoder&) = delete;
    Encoder& operator=(const Encoder&) = delete;

private:
    void Restart() {
        target.next_output_byte = buffer;
        target.free_in_buffer = sizeof buffer;
    }
    jpeg_error_mgr errors;
    jpeg_destination_mgr target;
    int32_t file;
    uint8_t buffer[65536];
};
} // namespace

std::unique_ptr<PictureSource> ReadJpeg(FileBytes bytes) {
    return std::make_unique<JpegPicture>(bytes);
}

void WriteJpeg(const PictureOut& picture, int32_t quality, int32_t file) {
    constexpr int32_t kUsualQuality = 80;
    SamplesOut samples(picture, false);
    Encoder encoder(file);
    encoder.image_width = JDIMENSION(picture.header.biWidth);
    encoder.image_height = JDIMENSION(picture.header.biHeight);
    encoder.input_components = samples.Count();
    encoder.in_color_space = samples.Count() == 1 ? JCS_GRAYSCALE : JCS_EXT_BGR;
    jpeg_set_defaults(&encoder);
    jpeg_set_quality(&encoder, quality ? quality : kUsualQuality, TRUE);
    encoder.density_unit = 1;
    encoder.X_density = UINT16(std::lround(picture.header.biXPelsPerMeter * 0.0254));
    encoder.Y_density = UINT16(std::lround(picture.header.biYPelsPerMeter * 0.0254));
    jpeg_start_compress(&encoder, TRUE);
    for (int32_t y = 0; y < picture.header.biHeight; ++y) {
        uint8_t* place = samples.Take(y);
        jpeg_write_scanlines(&encoder, &place, 1);
    }
    jpeg_finish_compress(&encoder);
}
