#include "TOOLPROJ/DimMgr/Records/Settings.h"

#include "Core/API/Units.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DimMgr/Layout/Geometry.h"
#include "TOOLPROJ/DimMgr/Records/Fonts.h"
#include "TOOLPROJ/DimMgr/Records/Standards.h"
#include "TOOLPROJ/DimMgr/Texts.h"

#include <map>

namespace measure {

namespace {

// The sign for degrees in the character set that goes with the system of measures.
const char* DegreeSign() {
    return hostGlobals->measureSystem == 1 ? "\xDF" : hostGlobals->measureSystem == 2 ? "$" : "\xB0";
}

// A double-byte system has single characters for units, which its other fonts lack.
std::string SymbolForFont(const std::string& symbol, int16_t font) {
    static const std::map<std::string, std::string> kSpelled = {
        {"\xB2", "in."}, {"\xB7", "km."},  {"\xBE", "cm."}, {"\xCA", "pica"}, {"\xCB", "pixel"},
        {"\xCC", "ft."}, {"\xCF", "mile"}, {"\xD0", "mm."}, {"\xD2", "m."},   {"\xDF", "\xB0"}};
    if (!hostGlobals->doubleByteSystem || host->IsDoubleByteFont(font)) return symbol;
    const auto found = kSpelled.find(symbol);
    return found == kSpelled.end() ? symbol : found->second;
}

// As it was typed: 16.16 holds a tenth less exactly than four decimals would show.
double ScaleOf(Fixed value) {
    constexpr double kSteps = 10000;
    return value > 0 ? std::max(std::round(FromFixed(value) * kSteps), 1.0) / kSteps : 1;
}

} // namespace

DimModuleRecord DefaultModuleRecord() {
    DimModuleRecord record;
    if (hostGlobals->measureSystem)
        for (DimSettings& settings : record.groupSettings)
            SetText(settings.unitSymbol, LoadResString(kTextCentimetres).GetResString());
    SetText(record.groupSettings[kDimGroupAngular].unitSymbol, DegreeSign());
    record.currentStandard = StandardOfItem(hostGlobals->measureSystem ? kIsoItem : kAnsiItem);
    record.userStandardCount = CountUserStandards();
    return record;
}

DimModuleRecord& ModuleRecord() {
    return *static_cast<DimModuleRecord*>(GetToolPrivateData(kToolCodeMeasure));
}

DimGroup GroupOf(int16_t subtype) {
    if (subtype < kDimAngular) return kDimGroupLinear;
    return subtype == kDimAngular ? kDimGroupAngular
           : subtype < kDimArea   ? kDimGroupRadial
                                  : kDimGroupObjectInfo;
}

DimObjectRecord NewRecord(int16_t tool) {
    DimObjectRecord record;
    record.subtype = tool;
    record.settings = ModuleRecord().groupSettings[GroupOf(tool)];
    record.standard = ModuleRecord().currentStandard;
    if (tool == kDimCentreMark) return record;
    const DocumentRecord& document = *hostGlobals->currentDocument;
    record.textStyle = document.textFont
                           ? DimTextStyle{document.textFont, document.textStyle, document.textSize}
                           : DimTextStyle{.font = kUsualFont, .size = 12};
    SetFont(record, record.textStyle.font);
    return record;
}

NumberFormat DocumentFormat(int16_t precision) {
    NumberFormat format{.precision = precision, .separator = hostGlobals->decimalSeparator};
    const DocumentRecord* const document = hostGlobals->currentDocument;
    if (!document) return format;
    format.symbol = TextIn(document->unitName);
    format.unitsPerPoint = 1 / PointsPerUnit(*document);
    return format;
}

Style StyleOf(const DimObjectRecord& record) {
    const DimSettings& settings = record.settings;
    NumberFormat format = DocumentFormat(settings.precision);
    const bool isAngle = record.subtype == kDimAngular;
    if (isAngle || settings.customUnits) {
        format.symbol = TextIn(settings.unitSymbol);
        format.angleUnits = settings.units;
        format.unitsPerPoint = ScaleOf(settings.scaleTo) / ScaleOf(settings.scaleFrom) /
                               (isAngle ? 1 : UnitPoints(settings.units));
    }
    format.symbol = SymbolForFont(format.symbol, record.textStyle.font);

    const DimStandard& standard = record.standard;
    const auto points = [&](Fixed length) { return FromFixed(length) * UnitPoints(standard.units); };
    const auto factor = [](Fixed percent) { return std::clamp(FromFixed(percent), 1.0, 999.0) / 100; };
    return {.settings = settings,
            .format = format,
            .lettering = LetteringOf(record.textStyle, format.symbol),
            .toleranceSpaceScale = factor(standard.toleranceSpaceScale),
            .toleranceSizeScale = factor(standard.toleranceSizeScale),
            .witnessExtension = points(standard.witnessExtension),
            .witnessGap = points(standard.witnessGap),
            .textGap = points(standard.textGap),
            .leadCharacterLength = points(standard.leadCharacterLength),
            .outsideLineLength = points(standard.outsideLineLength),
            .centerGap = points(standard.centerGap),
            .centerExtension = points(standard.centerExtension),
            .centerLength = points(standard.centerLength)};
}

} // namespace measure
