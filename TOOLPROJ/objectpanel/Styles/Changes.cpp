// Applying, deleting and replacing styles. A style that goes is only hidden, so that undo can bring it back.
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/objectpanel/Styles/Styles.h"

#include <cstdio>
#include <utility>

namespace objectspecs {
namespace {
// What the user changed on an object that follows the style already stays, but for what is new in the style.
void GiveStyle(ObjectRef object, const ObjectStyleRecord& style, uint32_t maskBefore) {
    const bool follows = host->GetObjectInfo(object, kInfoStyle) == style.style.value;
    const uint32_t followed = follows ? uint32_t(host->GetObjectInfo(object, kInfoStyleMask)) : style.mask;
    const uint32_t flags = (followed | ~maskBefore) & style.mask;
    const bool isText = host->GetObjectKind(object) == kObjKindText;
    host->InvalidateObject(object, true);
    if (flags & kStyleFill)
        isText ? host->SetTextObjectFill(object, style.fill)
               : void(host->AssignObjectFill(object, style.fill));
    if (flags & kStylePen)
        isText ? host->SetTextPenInk(object, style.pen) : void(host->AssignObjectPen(object, style.pen));
    if (flags & kStyleLine) {
        const LineParts line(style.lineStyle);
        if (flags & kStyleStroke) host->SetObjectLineStylePart(object, kLineStyleStroke, &line);
        if (flags & kStyleDash) host->SetObjectLineStylePart(object, kLineStyleDash, &line);
        if (flags & kStyleArrow) host->SetObjectLineStylePart(object, kLineStyleArrows, &line);
    }
    host->SetObjectStyle(object, style.style);
    host->SetObjectInfo(object, int32_t(flags), kInfoStyleMask);
    host->InvalidateObject(object, true);
}

bool CanHaveStyle(ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    return kind != kObjKindGroup && kind != kObjKindPicture;
}

std::vector<ObjectRef> FollowersOf(AttributeRef style) {
    std::vector<ObjectRef> objects;
    host->ForEachObject(
        [](ObjectRef object, void* all) {
            static_cast<std::vector<ObjectRef>*>(all)->push_back(object);
            return 0;
        },
        &objects, 0);
    std::erase_if(objects, [&](ObjectRef object) {
        return !CanHaveStyle(object) || host->GetObjectInfo(object, kInfoStyle) != style.value;
    });
    return objects;
}

// With `areFollowers` the objects count as following the style already.
Status GiveStyle(const std::vector<ObjectRef>& objects, const ObjectStyleRecord& style, bool areFollowers) {
    const OwnedObjectList list(host->NewObjectList());
    if (!list) return kOutOfMemory;
    for (const ObjectRef object : objects)
        if (const Status status = host->AddToObjectList(list.Get(), object)) return status;
    if (const Status status = host->ApplyObjectOperation(kOperationStyle, list.Get())) return status;
    const uint32_t maskBefore = ChosenStyle().mask;
    host->BeginProgress("", double(objects.size()));
    for (const ObjectRef object : objects) {
        if (areFollowers) host->SetObjectStyle(object, style.style);
        GiveStyle(object, style, maskBefore);
        host->StepProgress();
    }
    host->EndProgress();
    host->NoteDocumentChange();
    return kNoError;
}

// Its name may have been given to another style meanwhile.
void MakeNameUnique(ObjectStyleRecord& style) {
    const std::string own = std::string(style.name).substr(0, sizeof style.name - 2);
    std::string name = own;
    for (char suffix = '1'; suffix <= 'y' && IsStyleName(name); ++suffix) name = own + suffix;
    std::snprintf(style.name, sizeof style.name, "%s", name.c_str());
}

// Either may be 0.
struct StyleSwap {
    AttributeRef hidden, shown;
};

void Exchange(StyleSwap& swap) {
    std::swap(swap.hidden, swap.shown);
    const std::string chosen = ChosenStyle().name;
    if (swap.hidden) host->GetObjectStyleRecord(swap.hidden)->hidden = 1;
    LoadStyles();
    if (swap.shown) {
        MakeNameUnique(*host->GetObjectStyleRecord(swap.shown));
        host->GetObjectStyleRecord(swap.shown)->hidden = 0;
    }
    LoadStyles(chosen.c_str());
}

int32_t StyleSwapProc(UndoRef step, UndoAction action, void*) {
    StyleSwap& swap = *static_cast<StyleSwap*>(host->GetUndoStepData(step));
    if (action == kUndoStep || action == kRedoStep) Exchange(swap);
    if (action != kDiscardDoneStep && action != kDiscardUndoneStep) return 0;
    // The step may go while another document is the current one.
    for (AttributeRef style = host->FirstObjectStyle(); style; style = host->NextObjectStyle(style))
        if (style == swap.hidden) {
            host->ReleaseObjectStyle(style);
            break;
        }
    return 0;
}

// The chosen style gives way to another one, which is still hidden, or to none.
void GiveWayTo(const ObjectStyleRecord& successor, Text undo) {
    const AttributeRef former = ChosenStyle().style;
    UndoableChange change;
    UndoRef step;
    if (change.Refusal() || GiveStyle(FollowersOf(former), successor, true) != kNoError ||
        host->NewUndoStep(&step, StyleSwapProc, sizeof(StyleSwap), kToolCode) != kNoError)
        return host->ReleaseObjectStyle(successor.style);
    NameChange(undo);
    *static_cast<StyleSwap*>(host->GetUndoStepData(step)) = {successor.style, former};
    change.End(host->PerformUndoStep(step, kNoError));
    hostGlobals->currentView->changeCount += 2;
}
} // namespace

void ApplyChosenStyle() {
    if (!MayChangeSelection()) return;
    std::vector<ObjectRef> objects = LeavesOf(kSelection);
    std::erase_if(objects, [](ObjectRef object) { return !CanHaveStyle(object); });
    UndoableChange change;
    if (change.Refusal()) return;
    NameChange(kTextUndoModify);
    change.End(GiveStyle(objects, ChosenStyle(), false));
}

void DeleteChosenStyle() {
    GiveWayTo({}, kTextUndoDeleteStyle);
}

void ReplaceChosenStyle(const ObjectStyleRecord& edited) {
    ObjectStyleRecord successor = edited;
    successor.hidden = 1;
    successor.style = host->CreateObjectStyle(&successor);
    if (successor.style) GiveWayTo(successor, kTextUndoModifyStyle);
}

} // namespace objectspecs
