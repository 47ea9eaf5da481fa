#include "TOOLPROJ/draftshapes/Circles/Tools.h"

#include "Platform/Windows/User.h"
#include "TOOLPROJ/draftshapes/Circles/Circles.h"
#include "TOOLPROJ/draftshapes/Module.h"
#include "TOOLPROJ/kits/drafting/Feedback.h"
#include "TOOLPROJ/kits/drafting/Tools.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <string>
#include <vector>

namespace draftshapes {

namespace {

enum ToolId : int32_t {
    kToolIdCircle3Points = 21300,
    kToolIdCircleRadius,
    kToolIdArc3Points,
    kToolIdArcRadius
};

bool IsCircleTool(int32_t id) {
    return id >= kToolIdCircle3Points && id <= kToolIdArcRadius;
}

int16_t KindOf(int32_t id) {
    return id < kToolIdArc3Points ? kObjKindOval : kObjKindArc;
}

// The mouse messages before a press are dropped; those behind it stay.
bool WasPressed() {
    for (MSG message; PeekMessageA(&message, {}, WM_MOUSEFIRST, WM_MBUTTONDBLCLK, PM_REMOVE | PM_NOYIELD);)
        if (message.message == WM_LBUTTONDOWN || message.message == WM_LBUTTONDBLCLK) return true;
    return false;
}

void ShowReadout(const FixedRect& square, std::optional<double> sweep) {
    enum : int32_t { kLabelAngle = 17, kLabelRadius = 30, kLabelCentre = 31 };
    enum : int32_t { kBeforeCentre = 12, kBeforeAngle = 30 };
    const auto hostText = [](auto get, int32_t number) {
        char text[12] = {};
        get(number, text, sizeof text);
        return std::string(text);
    };
    const ZVFixedPoint centre{Fixed((int64_t(square.top) + square.bottom) >> 1),
                              Fixed((int64_t(square.left) + square.right) >> 1)};
    char radius[255], place[255];
    if (!host->FormatStatusDistance(SizeOf(square).h >> 1, radius, sizeof radius)) return;
    if (!host->FormatStatusPoint(&centre, place, sizeof place)) return host->ShowHelpText("", kToolPrompt);
    std::string text = hostText(host->GetStatusLabelText, kLabelRadius) + " " + radius +
                       hostText(host->GetStatusSeparator, kBeforeCentre) +
                       hostText(host->GetStatusLabelText, kLabelCentre) + " " + place;
    if (sweep)
        text += hostText(host->GetStatusSeparator, kBeforeAngle) +
                hostText(host->GetStatusLabelText, kLabelAngle) + " " + std::to_string(int(*sweep)) +
                LoadResString(kTextDegreeSign).GetResString();
    host->ShowHelpText(text.c_str(), kToolPrompt);
}

// Gives an object its shape from two or three points, with feedback between the clicks.
class Construction {
public:
    Construction(ToolId tool, ObjectRef object, ZVFixedPoint press)
        : tool(tool), object(object), first(press), pointer(press), feedback(press) {}

    // False when the points gave no shape.
    bool Run() {
        FollowUntilPress([&] {
            if (tool == kToolIdCircleRadius) SetCircle(CircleAround(At(first), At(pointer)));
            return Guide{first, pointer};
        });
        if (tool == kToolIdCircleRadius) return hasShape;

        second = pointer;
        if (tool != kToolIdArcRadius) host->SetTrackingOrigin(&second);
        SetProvisionalShape();
        const Guide staying = tool == kToolIdArc3Points ? Guide() : Guide{first, second};
        DrawGuide(staying);
        FollowUntilPress([&] { return SetShapeFromThirdPoint(); });
        DrawGuide(staying);
        return hasShape;
    }

private:
    using Guide = std::vector<ZVFixedPoint>; // lines from each point to the next

    static DoublePoint At(ZVFixedPoint point) { return FixedPairToDoublePoint(point); }

    static void DrawGuide(const Guide& guide) {
        UseThinPen();
        for (size_t i = 1; i < guide.size(); ++i) DrawProcs().DrawViewLine(guide[i - 1], guide[i]);
    }

    template <class Step> void FollowUntilPress(Step step) {
        std::optional<Guide> shown;
        const auto toggle = [&] {
            if (!shown) return;
            DrawGuide(*shown);
            if (hasShape) DrawObjectNow(object);
        };
        for (bool isPressed = false; !isPressed;) {
            isPressed = WasPressed();
            ZVFixedPoint now;
            host->GetMouseDocumentPosition(&now, false);
            if (IsNear(now, pointer, kLeastPointerMove)) continue;
            pointer = now;
            host->ShowPointerPosition(pointer.h, pointer.v);
            toggle();
            feedback.RedrawWithout(object);
            shown = step();
            toggle();
        }
        toggle();
    }

    void SetFrame(const FixedRect& frame) {
        host->SetObjectFrame(object, &frame);
        host->RecalculateObject(object, false);
        hasShape = true;
    }

    void SetCircle(const Circle& circle) {
        if (const std::optional<FixedRect> square = circle.Square()) SetFrame(*square);
        ShowReadout(LocalBoundsOf(object), {});
    }

    void SetArc(const Circle& circle, ZVFixedPoint start, ZVFixedPoint end, ZVFixedPoint through) {
        const std::optional<FixedRect> square = circle.Square();
        if (!square) return;
        centre = DoublePairToFixed(circle.centre);
        const ArcAngles angles = AnglesOfArc(circle.centre, At(start), At(end), At(through));
        // The host counts clockwise from the top.
        const Fixed hostStart = InFixed(std::fmod(450 - angles.start, 360)),
                    hostSweep = InFixed(-angles.sweep);
        FixedRect frame = *square;
        host->SetArcAngles(object, hostStart, hostSweep);
        host->GetArcRect(hostStart, hostSweep, &frame);
        SetFrame(frame);
        ShowReadout(*square, angles.sweep);
    }

    void SetProvisionalShape() {
        const Circle over = CircleOverDiameter(At(first), At(second));
        if (tool == kToolIdCircle3Points) SetCircle(over);
        if (tool == kToolIdArc3Points) SetArc(over, first, second, second);
        if (tool == kToolIdArcRadius) SetArc(CircleAround(At(first), At(second)), second, second, second);
    }

    Guide SetShapeFromThirdPoint() {
        if (tool == kToolIdArcRadius) {
            if (first != second) SetArc(CircleAround(At(first), At(second)), second, pointer, pointer);
            return {first, pointer};
        }
        const Circle circle = CircleThrough(At(first), At(second), At(pointer));
        if (tool == kToolIdCircle3Points) {
            SetCircle(circle);
            return {second, pointer};
        }
        SetArc(circle, first, second, pointer);
        return {first, centre, second, pointer};
    }

    const ToolId tool;
    const ObjectRef object;
    const ZVFixedPoint first;
    ZVFixedPoint second{}, pointer;
    ZVFixedPoint centre{}; // of the latest arc
    bool hasShape = false;
    TrackingFeedback feedback;
};

Status MakeObject(ToolId tool, ZVFixedPoint press) {
    host->PrepareForNewObject();
    OwnedObject object(host->NewObject());
    if (!object) return kFailed;
    if (const Status status = host->SetObjectKind(KindOf(tool), object.Get())) return status;
    if (!Construction(tool, object.Get(), press).Run()) return kNoShape;
    AnnounceNewObject(object.Release());
    return kNoError;
}

void CreateCircle(ZVFixedPoint press) {
    const int32_t tool = GetCurrentToolVariant();
    if (!IsCircleTool(tool) || !IsCurrentLayerEditable()) return;
    UndoableChange change;
    if (change.Refusal()) return;
    const Status status = change.End(MakeObject(ToolId(tool), press));
    host->ReportError(status, LoadResString(kTextCreateAction),
                      status == kNoShape ? LoadResString(kTextNoShapeReason).GetResString() : nullptr);
}

uint8_t CircleToolEvent(ListenerRef tool, void*, uint32_t event, void* params) {
    if (event == kMsgToolMouseDown && params) CreateCircle(static_cast<const ToolPointer*>(params)->point);
    if (event == kMsgToolMouseDown || event == kMsgToolDeselect) return 1;
    const int32_t id = ToolVariant(tool);
    return ServeToolEvent(tool, event, params,
                          IsCircleTool(id) ? kTextFirstCircleStatus + id - kToolIdCircle3Points
                                           : kTextTechnicalDrawing);
}

} // namespace

void RegisterCircleTools(ListenerRef group) {
    for (int32_t id = kToolIdCircle3Points; id <= kToolIdArcRadius; ++id)
        AddDraftingTool(group, id, CircleToolEvent,
                        DescribeTool(kToolCodeDraftshapes, KindOf(id),
                                     kTextFirstCircleTool + id - kToolIdCircle3Points, id));
}

} // namespace draftshapes
