// The rubber band of all tools is the dimension itself, laid out anew for each move of the hand.
#include "Platform/Windows/User.h"
#include "TOOLPROJ/DimMgr/Objects/Drawing.h"
#include "TOOLPROJ/DimMgr/Records/Record.h"
#include "TOOLPROJ/DimMgr/Records/Settings.h"
#include "TOOLPROJ/DimMgr/Tools/Session.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace measure {

namespace {

// The message of a press that has come, or 0.
UINT TakePress() {
    MSG message;
    while (PeekMessageA(&message, {}, WM_MOUSEFIRST, WM_MOUSELAST, PM_REMOVE))
        if (message.message == WM_LBUTTONDOWN || message.message == WM_LBUTTONDBLCLK) return message.message;
    return 0;
}

// The keys that end a run of the tool, too.
bool TakeCancelKey() {
    MSG message;
    while (PeekMessageA(&message, {}, WM_KEYDOWN, WM_KEYDOWN, PM_REMOVE))
        if (message.wParam == VK_ESCAPE || message.wParam == VK_BACK || message.wParam == VK_DELETE)
            return true;
    return false;
}

Hand HandNow() {
    ZVFixedPoint pointer;
    host->GetMouseDocumentPosition(&pointer, false);
    return {FromFixed(pointer), host->IsOptionKeyDown(), host->IsConstrainKeyDown(),
            host->IsControlKeyDown()};
}

bool HasChanged(const Hand& now, const Hand& before, double slack) {
    const Point way = now.pointer - before.pointer;
    const bool hasMoved = way != Point{} && std::max(std::abs(way.v), std::abs(way.h)) >= slack;
    return hasMoved || now.option != before.option || now.constrain != before.constrain ||
           now.quadrant != before.quadrant;
}

ObjectRef NewDimension() {
    OwnedObject object(host->NewObject());
    if (!object || host->SetObjectKind(kObjKindTool, object.Get()) != kNoError) return kNoObject;
    host->SetObjectInfo(object.Get(), int32_t(kToolCodeMeasure), kInfoOwner);
    AttachDefaultArrowheads(object.Get());
    return object.Release();
}

void BeginPlacing() {
    host->ShowHelpText(LoadResString(kTextAnchor), kToolPrompt);
    host->OpenDragSession();
    host->BeginTracking();
    host->ShowTrackingFeedback();
}

void EndPlacing() {
    host->HideTrackingFeedback();
    host->EndTracking();
    host->CloseDragSession();
}

} // namespace

Placed PlaceDimension(DimObjectRecord record, double slack,
                      const std::function<Points(const Hand&)>& pointsFor) {
    const ObjectRef object = NewDimension();
    if (object == kNoObject) return {object, false};
    const ReplacedValue document(ModuleRecord().document, hostGlobals->currentDocument->document);
    BeginPlacing();
    const OnExit end(EndPlacing);

    const bool isAlwaysCentred = record.settings.centerText;
    const auto follow = [&](const Hand& hand) {
        record.settings.centerText = isAlwaysCentred || hand.option;
        StoreDimension(object, record, pointsFor(hand));
        host->RedrawObjectNow(object);
        host->UpdateTrackingDisplay(hand.constrain);
        return hand;
    };
    for (Hand last = follow(HandNow());;) {
        if (TakeCancelKey()) {
            host->DisposeObject(object);
            return {kNoObject, false};
        }
        const UINT press = TakePress();
        if (const Hand hand = HandNow(); HasChanged(hand, last, slack)) last = follow(hand);
        if (press) return {object, press == WM_LBUTTONDBLCLK};
    }
}

} // namespace measure
