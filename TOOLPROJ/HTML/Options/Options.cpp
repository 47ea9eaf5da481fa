#include "TOOLPROJ/HTML/Options/Options.h"

#include "Core/API/ZVTOOL.h"

#include <cstdlib>
#include <cstring>

namespace {
constexpr int32_t kEntry = kOptionsDialog << 16 | kHtmlOptionsDefaults.version;
constexpr int32_t kRecordSize = sizeof(HtmlOptionsRecord);

// In place; null when the store has none of this size.
HtmlOptionsRecord* StoredRecord(OptionsStore store) {
    void* data = nullptr;
    if (store == kDocumentStore) {
        const DocResourceRef entry = host->GetDocResource(kToolCodeHtml, kEntry);
        if (entry && host->GetDocResourceSize(entry) == kRecordSize) data = host->GetDocResourcePtr(entry);
    } else {
        const PrefResourceRef entry = host->GetPrefResource(kToolCodeHtml, kEntry);
        if (entry && host->GetPrefResourceSize(entry) == kRecordSize) data = host->GetPrefResourcePtr(entry);
    }
    return static_cast<HtmlOptionsRecord*>(data);
}

uint8_t ParseOptionValue(const char* options, const char* key, long least, long most, uint8_t usual) {
    char text[32];
    if (!host->GetOptionValue(key, options, text, sizeof text)) return usual;
    const long value = std::strtol(text, nullptr, 10);
    return value >= least && value <= most ? uint8_t(value) : usual;
}

void KeepToOneFile(HtmlOptionsRecord& record) {
    record.bSeparatePages = record.bGenerateMainFile = 0;
}
} // namespace

uint8_t CheckByte(const HtmlOptionsRecord& record) {
    uint8_t check = 0;
    for (size_t i = offsetof(HtmlOptionsRecord, bCreateFolder); i < offsetof(HtmlOptionsRecord, checkByte);
         ++i)
        if (const uint8_t byte = reinterpret_cast<const uint8_t*>(&record)[i])
            check = uint8_t(check << 1 ^ byte);
    return check;
}

bool ValidateOptionsRecord(HtmlOptionsRecord& record, bool calledByModule) {
    if (record.zero != 0 || record.length != kRecordSize || record.version != kHtmlOptionsDefaults.version)
        return false;
    if (record.checkByte != kUnchecked && record.checkByte != CheckByte(record)) return false;
    for (const DialogBinding& binding : kBindingTable)
        if (uint8_t& value = record.*binding.value; value < binding.least || value > binding.most)
            value = kHtmlOptionsDefaults.*binding.value;
    if (calledByModule) KeepToOneFile(record);
    if (record.checkByte != kUnchecked) record.checkByte = CheckByte(record);
    return true;
}

HtmlOptionsRecord LoadOptionsRecord(OptionsStore first, bool calledByModule) {
    HtmlOptionsRecord record = kHtmlOptionsDefaults;
    for (const OptionsStore store : {first, first == kDocumentStore ? kApplicationStore : kDocumentStore})
        if (HtmlOptionsRecord* stored = StoredRecord(store);
            stored && ValidateOptionsRecord(*stored, false)) {
            record = *stored;
            break;
        }
    ValidateOptionsRecord(record, calledByModule); // what holds for one caller isn't stored
    return record;
}

void SaveOptionsRecord(const HtmlOptionsRecord& record, bool saveAsDefault) {
    DocResourceRef own = host->GetDocResource(kToolCodeHtml, kEntry);
    if (!own) own = host->NewDocResource(kToolCodeHtml, kEntry);
    if (own && host->SetDocResourceSize(own, kRecordSize)) *StoredRecord(kDocumentStore) = record;
    if (!saveAsDefault) return;
    PrefResourceRef common = host->GetPrefResource(kToolCodeHtml, kEntry);
    if (!common) common = host->NewPrefResource(kToolCodeHtml, kEntry);
    if (common && host->SetPrefResourceSize(common, kRecordSize) == kNoError)
        *StoredRecord(kApplicationStore) = record;
}

void ResolveInheritedOptions(HtmlOptionsRecord& record, bool calledByModule) {
    constexpr uint8_t kFromApplication = 255, kFromDocument = 254;
    for (const DialogBinding& binding : kBindingTable)
        if (uint8_t& value = record.*binding.value; value == kFromApplication || value == kFromDocument)
            value = LoadOptionsRecord(value == kFromDocument ? kDocumentStore : kApplicationStore,
                                      calledByModule).*
                    binding.value;
}

std::string GetDefaultOptions() {
    std::string options;
    for (const DialogBinding& binding : kBindingTable)
        options += (options.empty() ? "" : " ") + std::string(binding.key) + '=' +
                   std::to_string(kHtmlOptionsDefaults.*binding.value);
    return options;
}

bool ReadScriptOptions(HtmlOptionsRecord& record, bool calledByModule) {
    if (host->GetPlaybackMode() != kPlaybackScript) return false;
    const ScriptOptionKey key{8, "htm"};
    const ScriptOptions* script =
        host->GetScriptOptions(kPlaybackScript, host->FindScriptOptions(kPlaybackScript, &key));
    if (!script || script->hasNone) return false;
    for (const DialogBinding& binding : kBindingTable)
        record.*binding.value = ParseOptionValue(script->text, binding.key, binding.least,
                                                 binding.mostInScripts, kHtmlOptionsDefaults.*binding.value);
    if (calledByModule) KeepToOneFile(record);
    return true;
}

void HtmlExportSettings::ApplyOptions() {
    constexpr int32_t kQualityPercent[] = {90, 100, 90, 75, 50};
    const int32_t viewResolution = hostGlobals->currentView->resolution;
    resolution = uint16_t(viewResolution ? viewResolution : 72);
    if (IsTableLayout()) options.bExternalStyles = 0;
    renderAlternate = options.iTextRendering != kRenderTextAlways && !IsTableLayout();
    jpegSettings.qualityPercent = kQualityPercent[options.iImageQuality];
    gifSettings.palette = options.iImageFormat == kGifFormat ? kPaletteAdaptive : kPaletteExact;
    convertPageNames = true;
}
