#include "Core/API/TextEvents.h"
#include "Core/API/TextFlow.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/pathtext/Drawing/Drawing.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Editing/Spelling.h"
#include "TOOLPROJ/pathtext/Module/Pointer.h"
#include "TOOLPROJ/pathtext/Objects/Making.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

namespace {
// A text in a group is edited there, as other texts are.
ObjectRef ClickedObjectAt(ZVFixedPoint point) {
    const ObjectRef hit = ObjectAt(point);
    if (hit == kNoObject || host->GetObjectKind(hit) != kObjKindGroup) return hit;
    const ReplacedValue finds(hostGlobals->flowBarFlags, hostGlobals->flowBarFlags | kFindsTextFrames);
    const ObjectRef member = ObjectAt(point);
    return IsPathText(member) ? member : hit;
}

bool IsInEditedChain(ObjectRef object) {
    return ToolState().edit && std::ranges::count(MembersWith(ToolState().editedObject), object);
}

// Counted from the edited object's first character; over another member of its chain it lies there.
int32_t ChainPositionAt(ZVFixedPoint point) {
    const ObjectRef edited = ToolState().editedObject;
    const ObjectRef under =
        EditedText().Is(kCurveChainMember) && !HitTestText(edited, point) ? ClickedObjectAt(point) : edited;
    const ObjectRef object = IsInEditedChain(under) ? under : edited;
    return ChainOffsetOf(object) - ChainOffsetOf(edited) + IndexAtPoint(object, point);
}

// With Shift the end of the selection that is farther from the click stays.
void SelectByDrag(ZVFixedPoint point, bool extends) {
    const int32_t before = Edit().caretIndex, clicked = ChainPositionAt(point);
    int32_t fixedEnd = extends ? before : clicked;
    if (const auto chain = Edit().chainSelection; chain && extends) {
        const int32_t offset = ChainOffsetOf(ToolState().editedObject);
        const int32_t first = chain->globalStart - offset, end = chain->globalEnd - offset;
        fixedEnd = clicked - first > end - clicked ? first : end;
    }
    const auto select = [&](ZVFixedPoint to) {
        SelectInChain(fixedEnd, ChainPositionAt(to));
        DrawEditHighlight();
    };
    Edit().typingStyle.reset();
    SelectInChain(fixedEnd, clicked);
    DrawEditHighlight();
    FollowDrag(PointerOnPage(), select);
    RecheckAfterCaretMove(before);
    SetKeyboardScriptFromCaret();
    host->SendNotification(kNotifyTextStyleApplied, nullptr);
}

// Whether a member of the chain lies between the first and the last one that have selected characters.
bool LiesWithinSelection(ObjectRef object) {
    const std::vector<ChainRange> ranges = SelectedRanges();
    return std::ranges::count(ranges, object, &ChainRange::object) && object != ranges.front().object &&
           object != ranges.back().object;
}

bool CanEditOnLayer(ObjectRef object) {
    const LayerRef layer = Pages().GetObjectLayer(object);
    if (!layer || Pages().IsLayerEditable(layer)) return true;
    host->ShowAlert(LoadResString(kTextLayerLocked), LoadResString(kTextOK), "", "");
    return false;
}

bool MayEdit(ObjectRef object) {
    return CanEditOnLayer(object) && !host->IsObjectEditLocked(object);
}

bool IsClaimedByEditor(ZVFixedPoint point) {
    EditorHitTest claim{0, kNoObject, host->DocumentToViewPoint(point)};
    host->SendToolEvent(kMsgEditorClaimPoint, &claim);
    return claim.hit;
}
} // namespace

int32_t IndexAtPoint(ObjectRef object, ZVFixedPoint point) {
    const CurveText text = TextOf(object);
    point = ToObjectSpace(object, point);
    const auto distance = [inRecord = point - text->refOrigin](const CurveCharacter& character) {
        const ZVFixedPoint way = character.center - inRecord;
        return character.angle == kNotPlaced ? HUGE_VAL : std::hypot(double(way.v), double(way.h));
    };
    const std::span characters = text.Characters();
    const auto nearest = std::ranges::min_element(characters, {}, distance);
    if (nearest == characters.end() || nearest->angle == kNotPlaced) return 0;
    const double h = ToGlyphSpace(*text, *nearest, point).h;
    return int32_t(nearest - characters.begin()) + (h - nearest->encBox.left > nearest->encBox.right - h);
}

int32_t CharacterAtPoint(ObjectRef object, ZVFixedPoint point) {
    const CurveText text = TextOf(object);
    const CurveTextData& record = *text;
    point = ToObjectSpace(object, point);
    const std::span characters = text.Characters();
    const auto found = std::ranges::find_if(characters, [&](const CurveCharacter& character) {
        const ZVFixedPoint own = ToGlyphSpace(record, character, point);
        return character.angle != kNotPlaced && host->PointInFixedRect(&own, &character.encBox);
    });
    return found == characters.end() ? -1 : int32_t(found - characters.begin());
}

bool IsOnOverflowMark(ObjectRef object, ZVFixedPoint point) {
    const std::optional<FixedRect> mark = OverflowMarkBounds(object);
    const ZVFixedPoint own = ToObjectSpace(object, point);
    return mark && host->PointInFixedRect(&own, &*mark) && CharacterAtPoint(object, point) < 0;
}

bool HitTestText(ObjectRef object, ZVFixedPoint point) {
    const CurveTextData& record = *TextOf(object);
    const ZVFixedPoint own = ToObjectSpace(object, point);
    const auto isHit = [&](const CurveCharacter& character) {
        const FixedRect bounds = BoundsOf(GetGlyphQuad(record, character, character.encBox));
        return character.angle != kNotPlaced && host->PointInFixedRect(&own, &bounds);
    };
    return std::ranges::any_of(std::span(record.Characters(), size_t(record.numOfCharacters)), isHit) ||
           IsOnOverflowMark(object, point);
}

bool AdjustToolCursor(ZVFixedPoint point) {
    const ObjectRef hit = IsClaimedByEditor(point) ? kNoObject : ClickedObjectAt(point);
    const bool takesText = IsPathText(hit) ? !IsOnOverflowMark(hit, point) : IsPathKind(hit);
    takesText ? SetCursorOf(hostGlobals->hostInstance, kHostTextCursor) : SetCursorOf({}, kArrowCursor);
    return takesText;
}

void ToolMouse(ZVFixedPoint point) {
    const CurveChange change(kTextUndoClick);
    ObjectRef hit = ClickedObjectAt(point);
    if (ClickOnOverflowMark(hit, point)) return;
    const bool extends = host->IsConstrainKeyDown() && IsInEditedChain(hit);
    if (extends && LiesWithinSelection(hit)) return;
    if (IsEdited(hit) || extends) return SelectByDrag(point, extends);
    FinishCurveTextEditing();
    if (IsClaimedByEditor(point) || !(IsPathKind(hit) || IsPathText(hit)) || !MayEdit(hit)) return;
    if (IsPathKind(hit)) hit = PathTextOf(hit) != kNoObject ? PathTextOf(hit) : CreatePathTextAt(point, hit);
    if (hit == kNoObject || host->IsObjectEditLocked(hit) || !BeginCurveTextEditing(hit)) return;
    SelectByDrag(point, false);
    RecordEditBegin();
}

bool DoubleClick(ZVFixedPoint point, ObjectRef object) {
    if (ToolState().edit) {
        // The first click may just have begun a text, on its path.
        if (!SelectWordOrAll(point, false) && ObjectAt(point) != PathOf(ToolState().editedObject))
            FinishCurveTextEditing();
        return true;
    }
    if (object == kNoObject) object = ClickedObjectAt(point);
    const CurveChange change(kTextUndoBeginEditing);
    if (!IsPathText(object) || !MayEdit(object) || !BeginCurveTextEditing(object)) return false;
    if (!SelectWordOrAll(point, false)) PlaceCaret(IndexAtPoint(object, point));
    RecordEditBegin();
    return true;
}

// Only the space parts words; one that is clicked is selected itself.
bool SelectWordOrAll(ZVFixedPoint point, bool all) {
    const int32_t index = CharacterAtPoint(ToolState().editedObject, point);
    if (index < 0) return false;
    const CurveText text = EditedText();
    const auto goesOn = [&](int32_t next) {
        return all || (text[index].txt != ' ' && text[next].txt != ' ');
    };
    int32_t first = index, end = index + 1;
    while (first > 0 && goesOn(first - 1)) --first;
    while (end < text.Length() && goesOn(end)) ++end;
    SelectInChain(first, end);
    return true;
}

// From its first member that isn't locked.
void SelectWholeChain() {
    const Members members = MembersWith(ToolState().editedObject);
    MoveEditingTo(*std::ranges::find_if_not(members, host->IsObjectEditLocked));
    const int32_t offset = ChainOffsetOf(ToolState().editedObject);
    SelectInChain(-offset, ChainOffsetOf(members.back()) + TextOf(members.back()).Length() - offset);
}

} // namespace pathtext
