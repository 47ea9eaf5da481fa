// JPEG, row by row: photographs are large, and need no memory here beyond a few rows.
#include "Platform/Imaging/CameraNotes.h"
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
// It goes on with grey where pixels are missing; other oddities do no harm. Some cameras leave out the marker
// at the end, but a picture of several scans may lack the last of them then.
void RefuseCutFiles(j_common_ptr codec, int level) {
    const int code = codec->err->msg_code;
    const bool mayLackScans = code == JWRN_JPEG_EOF && codec->is_decompressor &&
                              jpeg_has_multiple_scans(reinterpret_cast<j_decompress_ptr>(codec));
    if (level < 0 && (code == JWRN_HIT_MARKER || mayLackScans)) throw ImagingError{kImagingDamaged};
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

class JpegPicture : public PictureSource {
public:
    explicit JpegPicture(FileBytes bytes) {
        jpeg_mem_src(&decoder, bytes.data(), bytes.size());
        jpeg_save_markers(&decoder, JPEG_APP0 + 1, 0xFFFF);
        jpeg_read_header(&decoder, TRUE);
        TakeCameraNotes();
        SetSize(decoder.image_width, decoder.image_height);
        constexpr uint64_t kMostPacked = 1024; // pixels in a byte: a block of 64 takes at least a bit
        if (uint64_t(decoder.image_width) * decoder.image_height / kMostPacked > bytes.size())
            throw ImagingError{kImagingDamaged};
        const int planes = decoder.num_components;
        decoder.out_color_space = planes == 1 ? JCS_GRAYSCALE : planes == 4 ? JCS_CMYK : JCS_EXT_BGR;
        jpeg_start_decompress(&decoder);
        header.biBitCount = WORD(decoder.output_components * 8);
        if (const LONG perMeter = PixelsPerMeter(decoder.X_density)) {
            header.biXPelsPerMeter = perMeter;
            header.biYPelsPerMeter = PixelsPerMeter(decoder.Y_density);
        }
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
    void TakeCameraNotes() {
        for (jpeg_saved_marker_ptr marker = decoder.marker_list; marker; marker = marker->next) {
            constexpr char kName[] = "Exif\0"; // other programs use the marker, too
            const FileBytes bytes(marker->data, marker->data_length);
            if (bytes.size() < sizeof kName || std::memcmp(bytes.data(), kName, sizeof kName) != 0) continue;
            const CameraNotes notes(bytes.subspan(sizeof kName));
            if (notes.orientation) orientation = notes.orientation;
            if (notes.across <= 0 || notes.down <= 0) continue;
            header.biXPelsPerMeter = notes.PixelsPerMeter(notes.across);
            header.biYPelsPerMeter = notes.PixelsPerMeter(notes.down);
        }
    }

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
