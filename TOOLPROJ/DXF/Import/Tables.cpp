#include "TOOLPROJ/DXF/Import/Tables.h"

#include "TOOLPROJ/DXF/Colors.h"
#include "TOOLPROJ/DXF/Import/Layers.h"
#include "TOOLPROJ/DXF/Stream.h"

#include <algorithm>
#include <cstdlib>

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
    if (layer.name != "DEFPOINTS") AddDxfLayer(std::move(layer));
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

// Shapes of strokes (.shx) may have the name of a font that the machine has.
std::string FontOfFile(std::string_view file) {
    const size_t extension = file.find(".shx");
    if (extension == std::string_view::npos) return std::string(file);
    file = file.substr(0, extension);
    const size_t folder = file.rfind('\\');
    return std::string(folder == std::string_view::npos ? file : file.substr(folder + 1));
}

void ReadDxfStyleRecord() {
    DxfStyleEntry style;
    ReadRecord([&](int16_t code, std::string_view value) {
        if (code == 2) style.name = value;
        if (code == 3) style.font = FontOfFile(value);
        if (code == 1000) style.font = value;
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

void ExpectGroup(int16_t code) {
    int16_t found = ReadDxfGroupCode();
    while (found == 999) { // a comment
        ReadDxfValue();
        found = ReadDxfGroupCode();
    }
    if (found != code) throw DxfFailure{kBadDxfData};
}
} // namespace

void SkipDxfEntity() {
    while (ReadDxfGroupCode() != 0) ReadDxfValue();
}

void ReadDxfTables() {
    ExpectGroup(0);
    for (std::string word(ReadDxfValue()); word != "ENDSEC"; word = ReadDxfValue()) {
        if (word != "TABLE") throw DxfFailure{kBadDxfData};
        ExpectGroup(2);
        ReadDxfTable(std::string(ReadDxfValue()));
        SkipDxfEntity(); // the table's end
    }
    dxfColors.layer = kDxfBlack;
}
