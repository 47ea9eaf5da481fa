#include "TOOLPROJ/rasterio/Settings/ExportSettings.h"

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

void Fill(JpegExportSettings& record, const JpegFields& fields) {
    record.qualityPercent = ToPercent(fields.quality);
    record.smoothing = fields.smoothing;
    record.progressive = fields.progressive;
    record.downsampling = fields.downsampling;
    record.optimized = fields.optimized;
    std::ranges::copy(fields.reserved, record.reserved);
}
void Fill(GifExportSettings& record, const GifFields& fields) {
    record.optimized = fields.optimized;
    record.maxColors = fields.maxColors;
    record.palette = fields.palette;
    record.dither = fields.dither;
    record.ditherPercent = ToPercent(fields.ditherAmount);
    record.interlaced = fields.interlaced;
    std::ranges::copy(fields.reserved, record.reserved);
}

void Fill(JpegFields& fields, const JpegExportSettings& record) {
    fields.quality = float(record.qualityPercent) / 100;
    fields.smoothing = record.smoothing;
    fields.progressive = record.progressive;
    fields.downsampling = record.downsampling;
    fields.optimized = record.optimized;
    std::ranges::copy(record.reserved, fields.reserved);
}
void Fill(GifFields& fields, const GifExportSettings& record) {
    fields.optimized = record.optimized;
    fields.maxColors = record.maxColors;
    fields.palette = record.palette;
    fields.dither = record.dither;
    fields.ditherAmount = float(record.ditherPercent) / 100;
    fields.interlaced = record.interlaced;
    std::ranges::copy(record.reserved, fields.reserved);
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
