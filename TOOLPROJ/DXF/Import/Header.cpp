#include "TOOLPROJ/DXF/Characters.h"
#include "TOOLPROJ/DXF/Import/Tables.h"

namespace {
// Where a variable is kept; null for one that isn't of use.
struct HeaderVariable {
    DxfVector* point = nullptr;
    double* real = nullptr;
    int16_t* integer = nullptr;
    std::string* text = nullptr;
};

HeaderVariable FindHeaderVariable(std::string_view name) {
    DxfHeader& header = dxfDrawing.header;
    const struct {
        std::string_view name;
        HeaderVariable variable;
    } known[] = {
        {"$EXTMIN", {.point = &header.extentsMin}},    {"$EXTMAX", {.point = &header.extentsMax}},
        {"$LIMMIN", {.point = &header.limitsMin}},     {"$LIMMAX", {.point = &header.limitsMax}},
        {"$LTSCALE", {.real = &header.lineTypeScale}}, {"$TEXTSIZE", {.real = &header.textSize}},
        {"$PDMODE", {.integer = &header.pointMode}},   {"$PDSIZE", {.real = &header.pointSize}},
        {"$ACADVER", {.text = &header.version}},       {"$DWGCODEPAGE", {.text = &header.codePage}},
    };
    for (const auto& each : known)
        if (each.name == name) return each.variable;
    return {};
}

void ReadHeaderValue(const HeaderVariable& variable, int16_t code, std::string_view value) {
    if (variable.point && code >= 10 && code <= 18) *variable.point = {ParseDxfReal(value), 0, 0};
    if (variable.point && code >= 20 && code <= 28) variable.point->y = ParseDxfReal(value);
    if (variable.real && code >= 40 && code <= 59) *variable.real = ParseDxfReal(value);
    if (variable.text && code >= 1 && code <= 8) *variable.text = value;
    if (variable.integer && code >= 60 && code <= 79) *variable.integer = ParseDxfInteger(value);
}
} // namespace

void ReadDxfHeader() {
    int16_t code = ReadDxfGroupCode();
    while (code == 999) { // a comment
        ReadDxfValue();
        code = ReadDxfGroupCode();
    }
    if (code != 0 && code != 9) throw DxfFailure{kBadDxfData};
    for (std::string name = ReadDxfValue(); name != "ENDSEC"; name = ReadDxfValue()) {
        const HeaderVariable variable = FindHeaderVariable(name);
        for (code = ReadDxfGroupCode(); code != 0 && code != 9; code = ReadDxfGroupCode())
            ReadHeaderValue(variable, code, ReadDxfValue());
    }
    dxfDrawing.stream.codePage = DxfCodePage(dxfDrawing.header.version, dxfDrawing.header.codePage);
}
