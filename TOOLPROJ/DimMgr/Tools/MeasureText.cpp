// Area and perimeter, which are written as ordinary texts.
#include "TOOLPROJ/DimMgr/Records/Settings.h"
#include "TOOLPROJ/DimMgr/Tools/Picking.h"
#include "TOOLPROJ/DimMgr/Tools/Session.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"

namespace measure {

namespace {

std::string Text(TextId id) {
    return LoadResString(id).GetResString();
}

// In place of fractions: as many decimals as it takes, up to four, between blanks.
std::string BlankedNumber(double value, NumberFormat format) {
    format.precision = kDimFractions - 1;
    std::string digits = FormatNumber(value, format);
    digits.erase(digits.find_last_not_of('0') + 1);
    if (digits.ends_with(format.separator)) digits.pop_back();
    return EndWithBlank(" " + digits);
}

std::string FormatMeasureText(ObjectRef object, bool isArea) {
    const auto exchange = hostGlobals->hostServices->documents->ExchangeDocumentFlag;
    const OnExit restore([exchange, before = exchange(0)] { exchange(before); });
    const double measured = isArea ? host->GetObjectArea(object) : host->GetObjectPerimeter(object);
    const std::string label = Text(isArea ? kTextArea : kTextPerimeter);
    if (measured == 0) return label + Text(kTextNotAvailable);
    const NumberFormat format = DocumentFormat(ModuleRecord().groupSettings[kDimGroupObjectInfo].precision);
    const double value = measured * std::pow(format.unitsPerPoint, isArea ? 2 : 1);
    const std::string number =
        format.precision == kDimFractions ? BlankedNumber(value, format) : FormatNumber(value, format);
    return label + (isArea ? number + Text(kTextSquare) + format.symbol
                           : EndWithBlank(EndWithBlank(number) + format.symbol));
}

ObjectRef MakeMeasureText(const std::string& text, Point corner) {
    constexpr double kHeight = 64, kWidth = 128;
    constexpr size_t kLongest = 49;
    const QuietChange quiet;
    OwnedObject object(host->NewObject());
    if (!object || host->SetObjectKind(kObjKindText, object.Get()) != kNoError) return kNoObject;
    const FixedRect frame = ToFixed(Box{corner.v, corner.h, corner.v + kHeight, corner.h + kWidth});
    host->SetObjectFrame(object.Get(), &frame);
    const ReplacedValue shown(hostGlobals->textDrawMode, kTextDrawShown);
    if (host->InsertObject(object.Get()) != 0) return kNoObject;
    host->SetTextRecordText(hostGlobals->currentView->text, text.data(),
                            int32_t(std::min(text.size(), kLongest)));
    host->DrawActiveText();
    return object.Release();
}

} // namespace

Outcome CreateMeasureText(const Click& click) {
    const std::optional<DimensionTarget> target = PickDimensionTarget(click.point, click.tool);
    if (!target) return Refuse();
    Session().object =
        MakeMeasureText(FormatMeasureText(target->object, click.tool == kDimArea), click.snapped);
    return Session().object == kNoObject ? Outcome::kWaits : Outcome::kDone;
}

} // namespace measure
