#include "TOOLPROJ/Extrude/Conversion/Checks.h"

#include "Core/API/TextFlow.h"

#include <algorithm>

namespace extrude {
namespace {
// Of a group the first one that a member has is told.
enum Obstacle { kImage, kLocked, kUnsupported, kLinkedText, kFlowText, kNoObstacle };
constexpr Text kRefusals[] = {kTextImage, kTextLocked, kTextNotExtrudable, kTextLinkedText};

bool IsOwnedBy(ObjectRef object, std::initializer_list<OwnerCode> owners) {
    return host->GetObjectKind(object) == kObjKindTool &&
           std::ranges::count(owners, OwnerCode(host->GetObjectInfo(object, kInfoOwner))) > 0;
}

bool IsUnsupported(ObjectRef object, int16_t style) {
    if (host->GetObjectKind(object) == kObjKindText)
        return style != kParallel || host->IsSpecialTextObject(object);
    return IsOwnedBy(object, {FourCC("CCir"), FourCC("Cube"), FourCC("ZvTe"), FourCC("OLE2"), FourCC("SPIR"),
                              FourCC("grds")});
}

bool IsForeign(ObjectRef object) {
    return host->GetObjectFlags(object) & kObjectForeign ||
           IsOwnedBy(object, {FourCC("Edit"), FourCC("QD3D")});
}

TextFlowLinks LinksOf(ObjectRef text) {
    TextObjectInfo info;
    if (!text || !host->IsTextObject(text) || !host->GetTextObjectInfo(text, &info) || !info.extension)
        return {};
    const TextFlowLinks* links = host->GetTextFlowRecord(info.extension);
    return links ? *links : TextFlowLinks{};
}

// The frame that only keeps what doesn't fit is no other one.
bool IsLinkedText(ObjectRef text) {
    const TextFlowLinks links = LinksOf(text);
    const bool goesOn = links.next && LinksOf(links.next).extent != kOverflowExtent;
    return goesOn || LinksOf(links.previous).previous;
}

Obstacle ClassifyExtrudeCandidate(ObjectRef object, int16_t style) {
    if (host->IsRasterObject(object)) return kImage;
    if (IsUnsupported(object, style)) return kUnsupported;
    if (host->IsObjectLocked(object)) return kLocked;
    if (IsForeign(object)) return kUnsupported;
    if (!host->IsTextObject(object)) return kNoObstacle;
    return IsLinkedText(object) ? kLinkedText : kFlowText;
}

Obstacle FirstObstacleIn(ObjectRef object, int16_t style) {
    if (host->GetObjectKind(object) != kObjKindGroup) return ClassifyExtrudeCandidate(object, style);
    Obstacle first = style == kParallel ? kNoObstacle : kUnsupported;
    for (int32_t i = 0; i < host->CountMembers(object); ++i)
        first = std::min(first, FirstObstacleIn(host->GetMember(object, i), style));
    return first;
}
} // namespace

bool CheckExtrudable(ObjectRef object, int16_t style) {
    const Obstacle obstacle = FirstObstacleIn(object, style);
    if (obstacle == kNoObstacle) return true;
    if (obstacle == kFlowText)
        return host->ShowAlert(LoadResString(kTextFlowText), LoadResString(kTextContinue),
                               LoadResString(kTextStop), "") == 1;
    ShowExtrudeAlert(kRefusals[obstacle]);
    return false;
}

void ShowExtrudeAlert(Text message) {
    host->ShowAlert(LoadResString(message), LoadResString(kTextOK), "", "");
}
} // namespace extrude
