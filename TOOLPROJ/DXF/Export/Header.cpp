#include "Core/API/Layers.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Coordinates.h"
#include "TOOLPROJ/DXF/Export/Groups.h"
#include "TOOLPROJ/DXF/Export/Writer.h"

namespace {
constexpr int32_t kVariable = 9;

void PutVariable(const char* name, int32_t value) {
    PutText(kVariable, name);
    PutInteger(70, value);
}
void PutVariable(const char* name, int32_t code, const char* value) {
    PutText(kVariable, name);
    PutText(code, value);
}
void PutVariable(const char* name, const ZVFixedPoint& value) {
    PutText(kVariable, name);
    PutReal(10, value.h);
    PutReal(20, value.v);
}
} // namespace

void WriteDxfHeader() {
    const DocumentRecord& document = *hostGlobals->currentDocument;
    const Fixed axisUnit = host->DivideFixed(kFixedOne, document.axisDivisions * kFixedOne);
    const Fixed gridUnit = host->ConvertDoubleToFixed(document.gridSpacing);
    const ZVFixedPoint snapUnit{document.snapFlags & 0x10 ? gridUnit : 0,
                                document.snapFlags & 0x1 ? gridUnit : 0};

    WriteDxfSectionStart("HEADER");
    PutVariable("$ACADVER", 1, "AC1006");
    PutVariable("$AXISMODE", document.axisVisible != 0);
    PutVariable("$AXISUNIT", {axisUnit, axisUnit});
    PutVariable("$CECOLOR", 62, "0");
    PutVariable("$CELTYPE", 6, kDxfContinuous);
    PutVariable("$CLAYER", 8, DxfLayerName({1}).c_str());
    PutVariable("$EXTMIN", {0, 0});
    PutVariable("$EXTMAX", dxfWriter.pageSize);
    PutVariable("$LIMMIN", {0, 0});
    PutVariable("$LIMMAX", dxfWriter.pageSize);
    PutVariable("$GRIDMODE", document.gridVisible != 0);
    PutVariable("$GRIDUNIT", {gridUnit, gridUnit});
    PutVariable("$MIRRTEXT", 1);
    PutVariable("$SNAPMODE", document.snapFlags != 0);
    PutVariable("$SNAPUNIT", snapUnit);
    PutVariable("$SNAPSTYLE", 0);
    PutVariable("$SPLINESEGS", 8);
    PutVariable("$SPLINETYPE", 6);
    WriteDxfSectionEnd();
}
