#include "TOOLPROJ/Gradient/Palette/Following.h"

#include "TOOLPROJ/Gradient/Drawing/Placement.h"
#include "TOOLPROJ/Gradient/Palette/Palette.h"
#include "TOOLPROJ/kits/owners/Owned.h"

namespace {

constexpr OwnerCode kToolCodePathtext = FourCC("ZvTe");
constexpr int32_t kMostTexts = 50; // that are looked at for a common fill
constexpr uint32_t kTextPaints = kCharFill | kApplyFrameColor;
constexpr Box kNoBounds{{}, {1, 1}}; // of the current paint

ListenerRef listener;
AttributeRef followed; // the paint that was last in use

ObjectRef FirstSelectedLeaf() {
    ObjectRef object = kSelection;
    while (host->GetObjectKind(object) == kObjKindGroup) object = host->GetMember(object, 0);
    return object;
}

bool IsText(ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    return kind == kObjKindText ||
           (kind == kObjKindTool && OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == kToolCodePathtext);
}

struct CommonStyle {
    uint32_t mask = kTextPaints; // what all texts agree in
    TextStyle style{};
    int32_t count = 0;
};

int32_t MergeText(ObjectRef object, void* data) {
    auto& common = *static_cast<CommonStyle*>(data);
    TextObjectInfo info;
    if (host->GetObjectKind(object) != kObjKindText || !host->GetTextObjectInfo(object, &info)) {
        common.mask = 0;
        return 1;
    }
    host->MergeObjectTextStyle(&common.mask, &common.style, &info, common.count == 0);
    return ++common.count == kMostTexts;
}

// What the letters of the edited or selected texts are filled or framed with; 0 when they differ.
AttributeRef GetTextPaintAttributes(bool isPen) {
    hostGlobals->selectedTextStyle = hostGlobals->selectedTextFlags = 0;
    CommonStyle common;
    if (hostGlobals->currentView->editedObject != kNoObject)
        host->GetSelectionTextStyle(&common.mask, &common.style, hostGlobals->currentView->text);
    else
        host->ForEachNestedObject(kSelection, MergeText, &common);
    if (!(common.mask & (isPen ? kApplyFrameColor : kCharFill))) return {};
    return isPen ? common.style.frameColor : common.style.fill;
}

// The palette's directional gradients have only a direction.
void CentreDirectionalGradient(Gradient& gradient, const Box& bounds) {
    const Point centre{0.5, 0.5};
    if (gradient->kind != kGradientDirectional || FromFixed(gradient->first) == centre) return;
    const GradientPoints axis = PlacePoints(gradient, bounds);
    gradient->first = ToFixed(centre);
    gradient->second = ToFixed(
        centre + (axis.first == axis.second ? Point{0, -1} : Direction(AngleOf(axis.second - axis.first))));
    gradient.Set(kGradientRelativePoints, false);
}

void Load(AttributeRef paint, const Box& bounds) {
    std::optional<Gradient> gradient = Gradient::Of(paint);
    if (!gradient) return;
    CentreDirectionalGradient(*gradient, bounds);
    ClearGradientMark(gradient->Record());
    gradient->Set(kGradientOpacityStops, false);
    const std::string name = NameOf(paint);
    if (*gradient != Palette().working || name != Palette().name) LoadPaletteGradient(*gradient, name);
}

// It lasts as long as the host has it.
AttributeRef CurrentPaint(bool isPen) {
    return OwnedAttribute(isPen ? host->GetCurrentPen() : host->GetCurrentFill()).Get();
}

AttributeRef PaintInUse(bool isPen) {
    if (host->CountMembers(kSelection) == 0) return CurrentPaint(isPen);
    const ObjectRef object = FirstSelectedLeaf();
    if (object == kNoObject) return {};
    return IsText(object) ? GetTextPaintAttributes(isPen) : PaintOf(object, isPen);
}

uint8_t OnPaletteNotification(ListenerRef, void*, uint32_t message, void* params) {
    if (message == kNotifySelectionChanged) {
        FollowSelectionGradient();
        return 1;
    }
    if (message != kNotifyCurrentPaintChanged) return 0;
    Load(CurrentPaint(static_cast<const CurrentPaintParams*>(params)->isPen), kNoBounds);
    followed = PaintInUse(host->IsPenColorTarget());
    Palette().selectedStop = 0;
    RefreshPaletteControls();
    return 1;
}

} // namespace

Status StartFollowing() {
    listener = host->NewTracker(OnPaletteNotification, 0);
    if (listener && host->SubscribeListener(kNotifySelectionChanged, listener) &&
        host->SubscribeListener(kNotifyCurrentPaintChanged, listener))
        return kNoError;
    StopFollowing();
    return kOutOfMemory;
}

void StopFollowing() {
    if (listener) host->DisposeListener(std::exchange(listener, {}));
}

void FollowSelectionGradient() {
    const bool isPen = host->IsPenColorTarget(), hasSelection = host->CountMembers(kSelection) > 0;
    followed = PaintInUse(isPen);
    if (followed) Load(followed, hasSelection ? PaintBoundsOf(FirstSelectedLeaf(), isPen) : kNoBounds);
    RefreshEditItem();
}

void FollowChangedGradient() {
    if (PaintInUse(host->IsPenColorTarget()) != followed) FollowSelectionGradient();
}
