#include "Core/API/Layers.h"
#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/DXF/Export/Groups.h"
#include "TOOLPROJ/DXF/Export/Writer.h"

#include <algorithm>

namespace {
constexpr int32_t kVariable = 9;

void WriteHeaderVariable(const char* name, int32_t value) {
    PutText(kVariable, name);
    PutInteger(70, value);
}
void WriteHeaderVariable(const char* name, int32_t code, const char* value) {
    PutText(kVariable, name);
    PutText(code, value);
}
void WriteHeaderVariable(const char* name, const ZVFixedPoint& value) {
    PutText(kVariable, name);
    PutReal(10, value.h);
    PutReal(20, value.v);
}

std::string FirstLayer() {
    const std::vector<LayerRef> layers = DxfExportLayers();
    const auto first = std::ranges::find_if(layers, exportLayerTest);
    return first == layers.end() ? "0" : DxfLayerName(*first);
}
} // namespace

void WriteDxfHeader() {
    const DocumentRecord& document = *hostGlobals->currentDocument;
    const Fixed axisUnit = host->DivideFixed(kFixedOne, document.axisDivisions * kFixedOne);
    const Fixed gridUnit = host->ConvertDoubleToFixed(document.gridSpacing);
    const ZVFixedPoint snapUnit{document.snapFlags & 0x10 ? gridUnit : 0,
                                document.snapFlags & 0x1 ? gridUnit : 0};

    WriteDxfSectionStart("HEADER");
    WriteHeaderVariable("$ACADVER", 1, "AC1006");
    WriteHeaderVariable("$DWGCODEPAGE", 3, ("ANSI_" + std::to_string(GetACP())).c_str());
    WriteHeaderVariable("$AXISMODE", document.axisVisible != 0);
    WriteHeaderVariable("$AXISUNIT", {axisUnit, axisUnit});
    WriteHeaderVariable("$CECOLOR", 62, "0");
    WriteHeaderVariable("$CELTYPE", 6, kDxfContinuous);
    WriteHeaderVariable("$CLAYER", 8, FirstLayer().c_str());
    WriteHeaderVariable("$EXTMIN", {0, 0});
    WriteHeaderVariable("$EXTMAX", dxfWriter.pageSize);
    WriteHeaderVariable("$LIMMIN", {0, 0});
    WriteHeaderVariable("$LIMMAX", dxfWriter.pageSize);
    WriteHeaderVariable("$GRIDMODE", document.gridVisible != 0);
    WriteHeaderVariable("$GRIDUNIT", {gridUnit, gridUnit});
    WriteHeaderVariable("$MIRRTEXT", 1);
    WriteHeaderVariable("$SNAPMODE", document.snapFlags != 0);
    WriteHeaderVariable("$SNAPUNIT", snapUnit);
    WriteHeaderVariable("$SNAPSTYLE", 0);
    WriteHeaderVariable("$SPLINESEGS", 8);
    WriteHeaderVariable("$SPLINETYPE", 6);
    WriteDxfSectionEnd();
}
