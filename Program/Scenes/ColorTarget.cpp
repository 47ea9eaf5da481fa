#include "Program/Scenes/ColorTarget.h"

#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Ground/Tables.h"

#include <utility>

static bool HasPen(ObjectRef object) {
    const ObjectHeader* header = host->GetObjectHeader(object);
    return header && host->GetLineStyleKind(header->lineStyle) != 0 && host->GetFillKind(header->pen) != 0;
}

void ColorTarget::Follow(std::optional<Selecting> how) {
    std::vector<ObjectRef> before = std::exchange(selected, SelectedObjects());
    if (how != kOnPurpose && selected == before) return;
    isOnPurpose = how.value_or(kOnPurpose) == kOnPurpose;
    ofShape = ofNext;
    if (how == kByPlacing) ofShape = {true, true};                         // it came with its own
    if (std::exchange(isEditedColored, false) && !how && before.empty()) { // the editing has ended
        isOnPurpose = false;
        ofShape = {true, true};
        return;
    }
    if (selected.size() != 1) return;
    const int16_t kind = host->GetObjectKind(selected[0]);
    // Letters are black at first, whatever shapes get, and have no frame. A line has nothing to fill,
    // and can't be meant to stay without a pen.
    if (kind == kObjKindText) ofShape = {false, true};
    if (kind == kObjKindLine) ofShape = {true, ofShape.pen && HasPen(selected[0])};
}

ColorsFor ColorTarget::Choose(bool withFill, bool withPen) const {
    const bool isLacking = (withFill && !ofShape.fill) || (withPen && !ofShape.pen);
    return !selected.empty() && (isOnPurpose || isLacking) ? ColorsFor::kSelected : ColorsFor::kToCome;
}

void ColorTarget::Give(bool isPen, ColorsFor whom) {
    Colors& colors = whom == ColorsFor::kSelected ? ofShape : ofNext;
    (isPen ? colors.pen : colors.fill) = true;
}

void ColorTarget::GiveToEdited() {
    isEditedColored = true;
}
