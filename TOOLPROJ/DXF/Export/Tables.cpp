#include "Core/API/Fonts.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Coordinates.h"
#include "TOOLPROJ/DXF/Export/Groups.h"
#include "TOOLPROJ/DXF/Export/Writer.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>

namespace {
constexpr char kContinuous[] = "CONTINUOUS";

void StartTable(const char* name, int32_t count) {
    PutText(0, "TABLE");
    PutText(2, name);
    PutInteger(70, count);
}
void EndTable() {
    PutText(0, "ENDTAB");
}

std::vector<DashRecord> DashPatterns() {
    int32_t count = 0;
    const Block<DashRecord> patterns = host->GetDashPatterns(&count);
    if (!patterns) return {};
    std::vector<DashRecord> result(&patterns[0], &patterns[0] + count);
    host->DisposeBlock(patterns);
    return result;
}

std::string DashName(size_t index) {
    return "DASH" + std::to_string(index + 1);
}

void WriteLtypeEntry(const std::string& name, const DashRecord& dash) {
    Fixed length = 0;
    for (int16_t i = 0; i < dash.count; ++i) length += dash.lengths[i];
    PutText(0, "LTYPE");
    PutText(2, name);
    PutInteger(70, 64);
    PutText(3, "Descriptive Text");
    PutInteger(72, 65);
    PutInteger(73, dash.count);
    PutLength(40, length);
    for (int16_t i = 0; i < dash.count; ++i) PutLength(49, i % 2 ? -dash.lengths[i] : dash.lengths[i]);
}

void WriteLtypeTable() {
    const std::vector<DashRecord> patterns = DashPatterns();
    StartTable("LTYPE", int32_t(patterns.size()) + 1);
    WriteLtypeEntry(kContinuous, {});
    for (size_t i = 0; i < patterns.size(); ++i) WriteLtypeEntry(DashName(i), patterns[i]);
    EndTable();
}

void WriteLayerTable() {
    const std::vector<LayerRef> layers = DxfExportLayers();
    StartTable("LAYER", int32_t(layers.size()));
    for (const LayerRef layer : layers) {
        if (!IsDxfLayerWritten(layer)) continue;
        PutText(0, "LAYER");
        PutText(2, DxfLayerName(layer));
        PutInteger(70, 0);
        PutInteger(62, DxfLayerColor(layer));
        PutText(6, kContinuous);
    }
    EndTable();
}

void WriteStyleEntry(const std::string& name, std::string font) {
    if (!font.empty()) font[0] = char(std::tolower(uint8_t(font[0])));
    PutText(0, "STYLE");
    PutText(2, name);
    PutInteger(70, 64);
    PutText(40, "0.0");
    PutText(41, "1.0");
    PutText(50, "0.0");
    PutInteger(71, 0);
    PutReal(42, host->ConvertDoubleToFixed(0.2));
    PutText(3, font);
    PutText(4, "");
}

void WriteStyleTable() {
    const ArrayRef fonts = hostGlobals->currentView->fontList;
    if (!fonts) return;
    const int32_t count = host->CountArrayItems(fonts);
    StartTable("STYLE", count);
    WriteStyleEntry("STANDARD", "txt");
    for (int32_t i = 1; i <= count; ++i) {
        DocumentFont font;
        host->GetArrayItem(fonts, i, &font);
        WriteStyleEntry(DxfStyleName(font.name),
                        {reinterpret_cast<const char*>(font.name + 1), std::min<size_t>(font.name[0], 127)});
    }
    EndTable();
}
} // namespace

std::string DxfLineTypeName() {
    const ViewSettings& settings = *hostGlobals->currentView->settings;
    if (!settings.hasDash) return kContinuous;
    const std::vector<DashRecord> patterns = DashPatterns();
    const auto found = std::ranges::find_if(patterns, [&](const DashRecord& pattern) {
        return pattern.count == settings.dash.count &&
               std::equal(pattern.lengths, pattern.lengths + pattern.count, settings.dash.lengths,
                          [](Fixed a, Fixed b) { return std::abs(a - b) <= kDxfPrecision; });
    });
    return found == patterns.end() ? kContinuous : DashName(size_t(found - patterns.begin()));
}

std::string DxfStyleName(const uint8_t* fontName) {
    constexpr size_t kLongestName = 8;
    std::string name;
    for (int i = 1; i <= fontName[0] && name.size() < kLongestName; ++i)
        if (fontName[i] != ' ') name += char(std::toupper(fontName[i]));
    return name;
}

void WriteDxfTables() {
    WriteDxfSectionStart("TABLES");
    WriteLtypeTable();
    WriteLayerTable();
    WriteStyleTable();
    for (const char* name : {"VIEW", "UCS", "DWGMGR"}) {
        StartTable(name, 0);
        EndTable();
    }
    WriteDxfSectionEnd();
}
