#include "TOOLPROJ/rasterio/Settings/ExportSettings.h"

#include "Core/API/ImageDocs.h"
#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <string>

namespace {
int32_t ToPercent(float part) {
    return int32_t(std::lround(part * 100));
}

// What the fields and the flat record have alike, either way.
template <class To, class From> void CopyJpegWords(To& to, const From& from) {
    to.smoothing = from.smoothing;
    to.progressive = from.progressive;
    to.downsampling = from.downsampling;
    to.optimized = from.optimized;
    std::ranges::copy(from.reserved, to.reserved);
}
template <class To, class From> void CopyGifWords(To& to, const From& from) {
    to.optimized = from.optimized;
    to.maxColors = from.maxColors;
    to.palette = from.palette;
    to.dither = from.dither;
    to.interlaced = from.interlaced;
    std::ranges::copy(from.reserved, to.reserved);
}

void Fill(JpegExportSettings& record, const JpegFields& fields) {
    CopyJpegWords(record, fields);
    record.qualityPercent = ToPercent(fields.quality);
}
void Fill(JpegFields& fields, const JpegExportSettings& record) {
    CopyJpegWords(fields, record);
    fields.quality = float(record.qualityPercent) / 100;
}
void Fill(GifExportSettings& record, const GifFields& fields) {
    CopyGifWords(record, fields.Stored());
    record.ditherPercent = ToPercent(fields.ditherAmount);
}
void Fill(GifFields& fields, const GifExportSettings& record) {
    CopyGifWords(fields, record);
    fields.ditherAmount = float(record.ditherPercent) / 100;
}
} // namespace

template <class Fields, class Record, int32_t kKind>
CSettingsValue<Fields, Record, kKind>::CSettingsValue(const Record& record) : CSettingsValue() {
    const std::string text(record.name, strnlen(record.name, sizeof record.name));
    SetValueName(CStringValue(text.c_str()));
    Fill(fields, record);
}

template <class Fields, class Record, int32_t kKind>
std::vector<uint8_t> CSettingsValue<Fields, Record, kKind>::ToExportSettings() const {
    Record record{};
    record.kind = GetValueKind();
    record.signature = GetSignature();
    const char* text = name.GetStringText();
    std::snprintf(record.name, sizeof record.name, "%s", text ? text : "");
    Fill(record, fields);
    const auto* bytes = reinterpret_cast<const uint8_t*>(&record);
    return {bytes, bytes + sizeof record};
}

template <class Fields, class Record, int32_t kKind>
Status CSettingsValue<Fields, Record, kKind>::Write(StreamRef stream) const {
    Status status = host->WriteStreamLong(stream, int32_t(GetSignature()));
    if (status == kNoError) status = host->WriteStreamLong(stream, GetValueKind());
    if (status == kNoError) status = name.Write(stream);
    // A fraction is a word like the others.
    for (const int32_t word : std::bit_cast<std::array<int32_t, sizeof(Fields) / 4>>(fields.Stored()))
        if (status == kNoError) status = host->WriteStreamLong(stream, word);
    return status;
}

template <class Fields, class Record, int32_t kKind>
Status CSettingsValue<Fields, Record, kKind>::Read(StreamRef stream, uint32_t signature) {
    if (signature != GetSignature()) return kNoError;
    int32_t nameSignature, nameKind;
    Status status = host->ReadStreamLong(stream, &nameSignature);
    if (status == kNoError) status = host->ReadStreamLong(stream, &nameKind);
    if (status == kNoError && nameKind == kStringKind) status = name.Read(stream, uint32_t(nameSignature));
    std::array<int32_t, sizeof(Fields) / 4> words{};
    for (int32_t& word : words)
        if (status == kNoError) status = host->ReadStreamLong(stream, &word);
    if (status == kNoError) fields = std::bit_cast<Fields>(words).Stored();
    return status;
}

template class CSettingsValue<JpegFields, JpegExportSettings, kJpegSettingsKind>;
template class CSettingsValue<GifFields, GifExportSettings, kGifSettingsKind>;

bool SetGifMaxColors(GifFields& fields, int32_t count) {
    if (fields.transparencyMode && count == 256) count = 255;
    if (count < 1 || count > 256) return false;
    fields.maxColors = count;
    return true;
}

void SetGifTransparencyMode(GifFields& fields, int32_t channelId) {
    fields.transparencyMode = channelId;
    SetGifMaxColors(fields, fields.maxColors);
}

void TakeTransparencyOf(const ImageDoc& image, GifFields& fields) {
    if (image.flags & kImageHasMask)
        SetGifTransparencyMode(fields, image.channels[host->GetModeChannelCount(image.mode)].id);
}
