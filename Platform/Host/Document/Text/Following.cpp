// What texts make of changes around them.
#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Drawing.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Editor/Editor.h"
#include "Platform/Host/Document/Text/Lines/Room.h"
#include "Platform/Host/Document/Text/Places.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Text/TextUndo.h"
#include "Platform/Host/Document/Views/Additions.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <span>

namespace {
class ResizedTexts {
public:
    explicit ResizedTexts(const Object& object) : before(TextFramesIn(object)) {}
    ~ResizedTexts() { ReportResizedTexts(before); }
    ResizedTexts(const ResizedTexts&) = delete;

private:
    std::vector<TextFrame> before;
};

// The edited text is put right before the others are told of.
struct FramesChange {
    std::optional<ResizedTexts> resized;
    EditedFrame edited;
};

// The words of a linked frame go with it, or they would be seen in the next frame once more.
void TakeOutOfStory(ObjectRef frame) {
    const OwnedRecord text = RecordOf(frame);
    if (!text || !IsFlowedText(text.get())) return;
    KeepText(frame);
    SetTextRecordText(text.get(), "", 0);
    StoreText(*text, frame);
}

bool HasOutlinedLetters(ObjectRef object) {
    const OwnedRecord text = RecordOf(object);
    return text && std::ranges::any_of(std::span(&text->styles[0], size_t(text->runs->styleCount)),
                                       [](const TextStyle& style) { return bool(style.frameLineStyle); });
}

class Texts : public Follower {
    void DocumentChanged() override { ScheduleRepelUpdate(); }
    void LookChanged(const Object&) override { ScheduleRepelUpdate(); }
    void ObjectsWillChange(const std::vector<ObjectRef>& objects) override { KeepChainsOf(objects); }

    std::shared_ptr<void> FramesWillChange(const Object* resized) override {
        const ViewRecord* view = hostGlobals->currentView;
        if (!resized && !(view && view->text)) return nullptr;
        auto change = std::make_shared<FramesChange>();
        if (resized) change->resized.emplace(*resized);
        return change;
    }

    bool ObjectInserted(const Object& object) override {
        return PlainKind(object) != kObjKindText || EditText(object.reference);
    }
    void ObjectsCopied(const std::vector<ObjectPair>& pairs) override {
        RenewCopiedChains(pairs);
        for (const auto& [original, copy] : pairs) PassOnStandOff(original, std::span(&copy, 1));
    }
    void ObjectLeaves(const Object& object, bool forGood) override { EndEditingIn(object, !forGood); }
    void ObjectGivesWay(ObjectRef object) override { TakeOutOfStory(object); }
    void ObjectSplit(ObjectRef object, std::span<const ObjectRef> pieces) override {
        PassOnStandOff(object, pieces);
    }
    void LayerGone(const Layer& layer) override { HandOnStoriesOf(layer); }

    // The letters get the fill, and keep theirs when it is none. A plain pen is for the frame, and none also
    // takes the letters' outlines away.
    bool TakePaint(ObjectRef object, AttributeRef paint, bool forPen) override {
        if (!IsTextObject(object)) return false;
        const bool isForFrame = forPen && GetFillKind(paint) <= kFillColor;
        if (forPen && (!isForFrame || (!paint && HasOutlinedLetters(object)))) SetLetterPenOf(object, paint);
        if (!forPen && paint) SetTextObjectFill(object, paint);
        return !isForFrame;
    }

    FixedRect AreaOfLetters(const Object& text) override { return ::AreaOfLetters(text); }
} texts;

Contour Box(double left, double top, double right, double bottom) {
    return RectCurve({ToFixed(top), ToFixed(left), ToFixed(bottom), ToFixed(right)});
}

// A click beside its lines is meant for the shape, which has the same frame and lies below.
Outline LinesOf(const TextRecord& text) {
    const std::shared_ptr<const TextLayout> layout = LayOut(text);
    Outline lines;
    for (const TextLine& line : layout->lines)
        if (line.width > 0)
            lines.push_back(Box(line.left, line.top, line.left + line.width, line.top + line.height));
    return lines;
}

// Of the frame, what the objects in its way leave to the lines: a click on such an object is meant for that.
Outline RoomAroundObjects(const TextRecord& text) {
    const FixedRect frame = LineFrameOf(text);
    const double width = ToPoints(frame.right) - ToPoints(frame.left),
                 height = ToPoints(frame.bottom) - ToPoints(frame.top);
    const TextExtension& shape = *text.extension;
    const double first = std::clamp(ToPoints(shape.firstRow), 0.0, height);
    Outline room;
    const auto add = [&](double left, double top, double right, double bottom) {
        if (left < right && top < bottom) room.push_back(Box(left, top, right, bottom));
    };
    add(0, 0, width, first);
    double top = first;
    for (int i = 0; i < shape.bandCount && top < height; i++) {
        const double left = ToPoints(shape.bands[i].indent),
                     bottom = std::min(top + shape.bandHeight, height);
        add(left, top, std::min(left + ToPoints(shape.bands[i].width), width), bottom);
        top = bottom;
    }
    add(0, top, width, height);
    return room;
}

std::optional<Outline> RoomOfLines(ObjectRef object) {
    const CurrentText text(object);
    if (!text) return {};
    if (text->flags & kTextInsideShape) return Mapped(LinesOf(*text), LayoutToObject(*text));
    if (WrapKind(*text) != kTextWrapShape || text->extension->bandHeight < 1 || text->fitsWidth) return {};
    return Mapped(RoomAroundObjects(*text), LayoutToObject(*text));
}

struct ShownTexts : ViewAddition {
    void DrawTextObject(ObjectRef object) override {
        ::DrawTextObject(object);
        DrawSpellingMarks(object);
    }
    std::optional<Outline> RoomOfLines(ObjectRef object) override { return ::RoomOfLines(object); }
    void DrawBelowHandles(const Page& page, const FixedRect& area) override { DrawFlowBars(page, area); }
    void ForgetText(ViewRecord& view) override {
        if (view.text) DisposeTextRecord(view.text);
    }
} shownTexts;
} // namespace

void BuildFollowing() {
    Follow(texts);
    AddToViews(shownTexts);
    undoHelpers.finishTyping = [] { LeaveTextEditing(); };
}
