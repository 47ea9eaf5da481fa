#include "Platform/Host/Desk/Commands/Coloring.h"

#include "Platform/Host/Desk/Dialogs/LineEnds.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <vector>

namespace {
void SetPaintColor(bool isForeground, const ColorSpec& color) {
    PaintColors colors = GetPaintColors();
    ColorToRGB(&color, isForeground ? &colors.foreground : &colors.background);
    SetPaintColors(colors);
}

// With the members of groups in their place.
std::vector<ObjectRef> NestedInSelection() {
    std::vector<ObjectRef> objects;
    const auto add = [](ObjectRef object, void* list) {
        static_cast<std::vector<ObjectRef>*>(list)->push_back(object);
        return 0;
    };
    ForEachNestedObject(kSelection, add, &objects);
    return objects;
}

void SetPen(LineStyleDescription& style, const PenRecord& pen) {
    DisposeBlock(style.data);
    if (NewBlock(&style.data, sizeof pen) == kNoError) MoveBytes(&pen, style.data, sizeof pen);
    style.dataSize = sizeof pen;
    style.kind = kFillColor;
}

// The caller releases it.
AttributeRef NewPaint(const std::optional<PickedColor>& color) {
    return color ? NewFill(kFillColor, &color->color, sizeof color->color, color->ink.c_str())
                 : AttributeRef{};
}
} // namespace

Outcome ChoosePaint(bool isPen, const std::optional<PickedColor>& color, ColorsFor whom) {
    if (color) SetPaintColor(isPen, color->color);
    if (GetPaintEditDocument()) return Outcome::kTaken;
    const uint32_t kind = color ? kFillColor : kFillNone;
    const PickedColor given = color.value_or(PickedColor());
    const EditorFillParams paint{isPen, &given.color, sizeof given.color, kind, given.ink.c_str(), 1};
    if (IsTakenByEditor(paint)) return Outcome::kTaken;
    if (whom == ColorsFor::kToCome) {
        const AttributeRef next = NewPaint(color);
        (isPen ? SetCurrentPen : SetCurrentFill)(next);
        ReleaseAttribute(next);
        return Outcome::kDone;
    }
    if (!MayEditSelection("change the color")) return Outcome::kRefused;
    Change(isPen ? "Pen Ink" : "Fill Ink", [&] {
        PaintSelection(paint);
        InvalidateObject(kSelection, true);
        NoteDocumentChange();
    });
    return Outcome::kDone;
}

// Ends stay as they are without a choice of others. Combined paths show the line of their whole.
static void GiveLine(ObjectRef object, const LineStyleDescription& style, bool withEnds) {
    if (GetObjectKind(object) != kObjKindGroup) {
        SetObjectLineStylePart(object, kLineStyleStroke, &style);
        if (withEnds) SetObjectLineStylePart(object, kLineStyleArrows, &style);
    }
    for (int32_t i = 0; i < CountMembers(object); ++i) GiveLine(GetMember(object, i), style, withEnds);
}

Outcome ChooseLine(Fixed width, std::optional<size_t> ends, ColorsFor whom) {
    const PenRecord pen{width, width, 0, 0, 5 * kFixedOne, 0, 0, 0};
    constexpr int32_t kChangesWidth = 2;
    EditorLineStyleParams offer{1, &pen, kChangesWidth, nullptr, 1};
    if (SendToolEvent(kMsgEditorSetLineStyle, &offer) && !offer.unhandled) return Outcome::kTaken;
    if (GetPaintEditDocument()) return Outcome::kTaken;
    const bool isToCome = whom == ColorsFor::kToCome;
    if (!isToCome && !MayEditSelection("change the pen")) return Outcome::kRefused;

    const AttributeRef former = isToCome ? GetCurrentLineStyle() : AttributeRef{};
    LineStyleDescription style;
    GetLineStyleDescription(former, &style);
    ReleaseAttribute(former);
    SetPen(style, pen);
    if (ends) SetLineEnds(style, *ends);
    if (isToCome) {
        const AttributeRef next = NewLineStyle(&style);
        SetCurrentLineStyle(next);
        ReleaseAttribute(next);
    } else {
        ChangeObjects("Pen Width", kOperationLineStyle,
                      [&] { GiveLine(kSelection, style, ends.has_value()); });
    }
    DisposeLineStyleDescription(&style);
    return Outcome::kDone;
}

Outcome ChooseTextBox(const std::optional<PickedColor>& color) {
    std::vector<ObjectRef> texts = NestedInSelection();
    std::erase_if(texts, [](ObjectRef object) { return !IsTextObject(object); });
    if (texts.empty()) return Outcome::kNothingThere;
    if (!MayEditSelection("change the color")) return Outcome::kRefused;
    const AttributeRef paint = NewPaint(color);
    ChangeObjects("Fill Ink", kOperationFill, [&] {
        for (const ObjectRef text : texts) AssignObjectFill(text, paint);
    });
    ReleaseAttribute(paint);
    return Outcome::kDone;
}
