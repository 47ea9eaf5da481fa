#include "TOOLPROJ/rasterio/Settings/NamedSettings.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/rasterio/Formats.h"

#include <cstring>

namespace {
constexpr uint32_t kNamedSettingsSignature = 0x6141999;

// The record is the signature and then the flat record of each setting, which come back. False when there is
// none, as after a reading that failed.
bool ReadRecord(std::vector<uint8_t>& settings) {
    const PrefResourceRef entry = host->GetPrefResource(kToolCodeRasterio, kNamedSettingsNumber);
    const auto* bytes = entry ? static_cast<const uint8_t*>(host->GetPrefResourcePtr(entry)) : nullptr;
    uint32_t signature = 0;
    const int32_t size = bytes ? host->GetPrefResourceSize(entry) : 0;
    if (size >= int32_t(sizeof signature)) std::memcpy(&signature, bytes, sizeof signature);
    if (signature != kNamedSettingsSignature) return false;
    settings.assign(bytes + sizeof signature, bytes + size);
    return true;
}

// Null at the end, or where the rest is no record. Behind the settings there may be colours of a palette,
// which say nothing but that.
template <class Value, class Record>
std::unique_ptr<CTypedValue> TakeRecord(const std::vector<uint8_t>& bytes, size_t& at) {
    Record record;
    if (bytes.size() - at < sizeof record) return nullptr;
    std::memcpy(&record, &bytes[at], sizeof record);
    at += sizeof record;
    return std::make_unique<Value>(record);
}
std::unique_ptr<CTypedValue> TakeValue(const std::vector<uint8_t>& bytes, size_t& at) {
    int32_t kind = 0;
    if (bytes.size() - at >= sizeof kind) std::memcpy(&kind, &bytes[at], sizeof kind);
    if (kind == kJpegSettingsKind) return TakeRecord<CJpegSettingsValue, JpegExportSettings>(bytes, at);
    if (kind == kGifSettingsKind) return TakeRecord<CGifSettingsValue, GifExportSettings>(bytes, at);
    return nullptr;
}

bool InitExportSettingsListFromBlocks(CExportSettingsList& list) {
    std::vector<uint8_t> bytes;
    if (!ReadRecord(bytes)) return false;
    size_t at = 0;
    while (std::unique_ptr<CTypedValue> value = TakeValue(bytes, at))
        if (list.AppendValueListItem(value) != kNoError) break;
    return true;
}

const CNamedValue& Setting(const CExportSettingsList& list, uint32_t index) {
    return static_cast<const CNamedValue&>(*list.GetValueListItem(index));
}

Status ToSettingsBlocks(const CExportSettingsList& list) {
    std::vector<uint8_t> bytes(sizeof kNamedSettingsSignature);
    std::memcpy(bytes.data(), &kNamedSettingsSignature, sizeof kNamedSettingsSignature);
    for (uint32_t i = 0; i < list.GetValueListCount(); ++i) {
        const std::vector<uint8_t> record = Setting(list, i).ToExportSettings();
        bytes.insert(bytes.end(), record.begin(), record.end());
    }
    PrefResourceRef entry = host->GetPrefResource(kToolCodeRasterio, kNamedSettingsNumber);
    if (!entry) entry = host->NewPrefResource(kToolCodeRasterio, kNamedSettingsNumber);
    if (!entry || host->SetPrefResourceSize(entry, int32_t(bytes.size())) != kNoError) return kOutOfMemory;
    std::memcpy(host->GetPrefResourcePtr(entry), bytes.data(), bytes.size());
    return kNoError;
}

template <class Value> Status AppendDefault(CExportSettingsList& list, int32_t nameId) {
    auto value = std::make_unique<Value>();
    value->SetValueName(CStringValue(LoadResString(nameId)));
    std::unique_ptr<CTypedValue> item = std::move(value);
    return list.AppendValueListItem(item);
}
Status AppendDefaults(CExportSettingsList& list) {
    const Status status = AppendDefault<CJpegSettingsValue>(list, 10002);
    return status == kNoError ? AppendDefault<CGifSettingsValue>(list, 10003) : status;
}
} // namespace

int32_t CExportSettingsList::GetSerializedSize() const {
    int32_t size = 16;
    for (uint32_t i = 0; i < GetValueListCount(); ++i) size += GetValueListItem(i)->GetSerializedSize();
    return size;
}

Status CExportSettingsList::Write(StreamRef stream) const {
    for (const int32_t word :
         {int32_t(GetListSignature()), GetListKind(), capacity, int32_t(GetValueListCount())})
        if (const Status status = host->WriteStreamLong(stream, word)) return status;
    for (uint32_t i = 0; i < GetValueListCount(); ++i)
        if (const Status status = GetValueListItem(i)->Write(stream)) return status;
    return kNoError;
}

Status CExportSettingsList::Read(StreamRef stream) {
    struct {
        int32_t signature, kind, places, count;
    } header{};
    for (int32_t* word : {&header.signature, &header.kind, &header.places, &header.count})
        if (const Status status = host->ReadStreamLong(stream, word)) return status;
    if (uint32_t(header.signature) != GetListSignature()) return kBadParameter;
    if (header.kind != GetListKind()) return kNoError; // another list, of which nothing is taken
    for (int32_t i = 0; i < header.count; ++i) {
        int32_t signature, kind;
        Status status = host->ReadStreamLong(stream, &signature);
        if (status == kNoError) status = host->ReadStreamLong(stream, &kind);
        if (status != kNoError) return status;
        if (kind == kPaletteColorKind) continue; // a colour, of which nothing follows
        std::unique_ptr<CTypedValue> value;
        if (kind == kJpegSettingsKind) value = std::make_unique<CJpegSettingsValue>();
        if (kind == kGifSettingsKind) value = std::make_unique<CGifSettingsValue>();
        if (!value) return kBadParameter;
        status = value->Read(stream, uint32_t(signature));
        if (status == kNoError) status = AppendValueListItem(value);
        if (status != kNoError) return status;
    }
    return kNoError;
}

Status CreateDefaultNamedSettings() {
    if (host->GetPrefResource(kToolCodeRasterio, kNamedSettingsNumber)) return kNoError;
    CExportSettingsList list;
    const Status status = AppendDefaults(list);
    return status == kNoError ? ToSettingsBlocks(list) : status;
}

int32_t CountNamedSettings() {
    CExportSettingsList list;
    InitExportSettingsListFromBlocks(list);
    return int32_t(list.GetValueListCount());
}

std::unique_ptr<CNamedValue> GetNamedSetting(int32_t index) {
    std::vector<uint8_t> bytes;
    ReadRecord(bytes);
    size_t at = 0;
    std::unique_ptr<CTypedValue> value;
    for (int32_t i = 0; i <= index; ++i) value = TakeValue(bytes, at);
    return std::unique_ptr<CNamedValue>(static_cast<CNamedValue*>(value.release()));
}

Status AddNamedSetting(std::unique_ptr<CTypedValue> setting) {
    CExportSettingsList list;
    Status status = InitExportSettingsListFromBlocks(list) ? Status(kNoError) : AppendDefaults(list);
    if (status == kNoError) status = list.AppendValueListItem(setting);
    return status == kNoError ? ToSettingsBlocks(list) : status;
}

Status RemoveNamedSetting(int32_t index) {
    CExportSettingsList list;
    InitExportSettingsListFromBlocks(list);
    return list.RemoveValueListItems(uint32_t(index), uint32_t(index)) ? ToSettingsBlocks(list)
                                                                       : Status(kNoError);
}

int32_t FindNamedSetting(const CNamedValue& setting) {
    CExportSettingsList list;
    InitExportSettingsListFromBlocks(list);
    for (uint32_t i = 0; i < list.GetValueListCount(); ++i)
        if (setting.Equals(*list.GetValueListItem(i))) return int32_t(i);
    return -1;
}

int32_t GetNamedSettingsSize() {
    CExportSettingsList list;
    return InitExportSettingsListFromBlocks(list)
               ? int32_t(sizeof kNamedSettingsSignature) + list.GetSerializedSize()
               : 0;
}

Status WriteNamedSettings(StreamRef stream) {
    CExportSettingsList list;
    if (!InitExportSettingsListFromBlocks(list)) return kNoError;
    const Status status = host->WriteStreamLong(stream, int32_t(kNamedSettingsSignature));
    return status == kNoError ? list.Write(stream) : status;
}

Status ReadNamedSettings(StreamRef stream) {
    int32_t signature = 0;
    Status status = host->ReadStreamLong(stream, &signature);
    if (status == kNoError && uint32_t(signature) != kNamedSettingsSignature) status = kBadParameter;
    CExportSettingsList list;
    if (status == kNoError) status = list.Read(stream);
    if (status == kNoError) return ToSettingsBlocks(list);
    if (const PrefResourceRef entry = host->GetPrefResource(kToolCodeRasterio, kNamedSettingsNumber))
        host->SetPrefResourceSize(entry, 0);
    return status;
}
