#include "Core/API/Fonts.h"
#include "Core/API/Layers.h"
#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Gdi/NamedFonts.h"
#include "TOOLPROJ/DXF/Export/Groups.h"
#include "TOOLPROJ/DXF/Export/Writer.h"
#include "TOOLPROJ/DXF/FontNames.h"

#include <algorithm>
#include <cctype>

namespace {
void StartTable(const char* name, int32_t count) {
    PutText(0, "TABLE");
    PutText(2, name);
    PutInteger(70, count);
}
void EndTable() {
    PutText(0, "ENDTAB");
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
    CollectDxfDashes();
    const std::vector<DashRecord>& dashes = dxfWriter.dashes;
    StartTable("LTYPE", int32_t(dashes.size()) + 1);
    WriteLtypeEntry(kDxfContinuous, {});
    for (const DashRecord& dash : dashes) WriteLtypeEntry(DxfDashName(dash), dash);
    EndTable();
}

const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}

void WriteLayerEntry(LayerRef layer) {
    PutText(0, "LAYER");
    PutText(2, DxfLayerName(layer));
    PutInteger(70, 0);
    const bool isVisible = Pages().IsLayerVisibleOnPage(Pages().GetCurrentPage(), layer);
    PutInteger(62, isVisible ? DxfLayerColor(layer) : -DxfLayerColor(layer)); // a layer that is off
    PutText(6, kDxfContinuous);
}

void WriteLayerTable() {
    const std::vector<LayerRef> layers = DxfExportLayers();
    StartTable("LAYER", int32_t(layers.size()));
    for (const LayerRef layer : layers)
        if (exportLayerTest(layer)) WriteLayerEntry(layer);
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
    std::vector<std::string> faces;
    for (int32_t i = 1; i <= host->CountArrayItems(fonts); ++i) {
        DocumentFont font;
        host->GetArrayItem(fonts, i, &font);
        const std::string face = gdi::FaceOfName(
            {reinterpret_cast<const char*>(font.name + 1), std::min<size_t>(font.name[0], 127)});
        if (!std::ranges::count(faces, face)) faces.push_back(face);
    }
    StartTable("STYLE", int32_t(faces.size()));
    WriteStyleEntry("STANDARD", "txt");
    for (const std::string& face : faces) WriteStyleEntry(MakeDxfStyleKey(face), face);
    EndTable();
}

void WriteEmptyTable(const char* name) {
    StartTable(name, 0);
    EndTable();
}
} // namespace

void WriteDxfTables() {
    WriteDxfSectionStart("TABLES");
    WriteLtypeTable();
    WriteLayerTable();
    WriteStyleTable();
    for (const char* name : {"VIEW", "UCS", "DWGMGR"}) WriteEmptyTable(name);
    WriteDxfSectionEnd();
}
