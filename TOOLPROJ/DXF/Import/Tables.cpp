#include "TOOLPROJ/DXF/Import/Tables.h"

#include "TOOLPROJ/DXF/Import/Layers.h"

#include <algorithm>
#include <cstdlib>
#include <strings.h>

namespace {
// Calls for each group of the record; the last group code is 0.
template <class Take> void ReadRecord(Take take) {
    for (int16_t code = ReadDxfGroupCode(); code != 0; code = ReadDxfGroupCode()) take(code, ReadDxfValue());
}

// A layer doesn't show when its colour is negative, or when it is frozen.
void ReadDxfLayerRecord() {
    constexpr int16_t kFrozen = 1;
    DxfLayerEntry layer;
    ReadRecord([&](int16_t code, std::string_view value) {
        if (code == 2) layer.name = value;
        if (code == 6) layer.lineType = FindDxfLineType(value);
        if (code == 70 && ParseDxfInteger(value) & kFrozen) layer.isVisible = false;
        if (code != 62) return;
        const int16_t color = ParseDxfInteger(value);
        if (color < 0) layer.isVisible = false;
        layer.color = int16_t(std::abs(color));
    });
    if (!IsDxfDefpoints(layer.name)) AddDxfLayer(std::move(layer));
}

void ReadDxfLineTypeRecord() {
    DxfLineTypeEntry lineType;
    ReadRecord([&](int16_t code, std::string_view value) {
        if (code == 2) lineType.name = value;
        if (code == 49) lineType.elements.push_back(ParseDxfReal(value));
    });
    if (std::ranges::any_of(lineType.elements, [](double element) { return element >= 0; }))
        dxfDrawing.lineTypes.push_back(std::move(lineType));
}

// Styles name files. Those of strokes (.shx) may have the name of a font that the machine has.
void TakeFontFile(std::string_view file, DxfStyleEntry& style) {
    constexpr struct {
        const char* ending;
        bool isReal;
    } kEndings[] = {{".shx", false}, {".ttf", true}, {".ttc", true}, {".otf", true}, {".pfb", true}};
    style.font = file;
    const std::string ending(file.substr(std::min(file.rfind('.'), file.size())));
    for (const auto& known : kEndings) {
        if (strcasecmp(ending.c_str(), known.ending) != 0) continue;
        style.font.resize(file.size() - ending.size());
        style.font.erase(0, style.font.find_last_of("\\/") + 1);
        style.hasRealFont = known.isReal;
    }
}

void ReadDxfStyleRecord() {
    DxfStyleEntry style;
    ReadRecord([&](int16_t code, std::string_view value) {
        if (code == 2) style.name = value;
        if (code == 3) TakeFontFile(value, style);
        if (code == 1000) {
            style.font = value;
            style.hasRealFont = true;
        }
    });
    dxfDrawing.styles.push_back(std::move(style));
}

constexpr struct {
    std::string_view name;
    void (*read)();
} kRecords[] = {
    {"LAYER", ReadDxfLayerRecord}, {"LTYPE", ReadDxfLineTypeRecord}, {"STYLE", ReadDxfStyleRecord},
    {"VIEW", SkipDxfEntity},       {"VPORT", SkipDxfEntity},
};

void ReadDxfTable(const std::string& table) {
    SkipDxfEntity(); // the number of records, and what later versions say of the table
    for (std::string type(ReadDxfValue()); type != "ENDTAB"; type = ReadDxfValue()) {
        const auto record = std::ranges::find(kRecords, type, [](const auto& each) { return each.name; });
        if (record == std::end(kRecords))
            SkipDxfEntity();
        else if (type == table)
            record->read();
        else
            throw DxfFailure{kBadDxfData};
    }
}

} // namespace

void ExpectDxfGroup(int16_t code) {
    int16_t found = ReadDxfGroupCode();
    while (found == 999) { // a comment
        ReadDxfValue();
        found = ReadDxfGroupCode();
    }
    if (found != code) throw DxfFailure{kBadDxfData};
}

void SkipDxfEntity() {
    while (ReadDxfGroupCode() != 0) ReadDxfValue();
}

void ReadDxfTables() {
    ExpectDxfGroup(0);
    for (std::string word(ReadDxfValue()); word != "ENDSEC"; word = ReadDxfValue()) {
        if (word != "TABLE") throw DxfFailure{kBadDxfData};
        ExpectDxfGroup(2);
        ReadDxfTable(std::string(ReadDxfValue()));
        SkipDxfEntity(); // the table's end
    }
    dxfDrawing.layerColor = kDxfBlack;
}
