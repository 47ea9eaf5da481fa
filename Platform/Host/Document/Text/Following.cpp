// What texts make of changes around them.
#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Drawing.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Editor/Editor.h"
#include "Platform/Host/Document/Text/Places.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Text/TextUndo.h"
#include "Platform/Host/Document/Views/Additions.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Undo/Undo.h"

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

class Texts : public Follower {
    void DocumentChanged() override { ScheduleRepelUpdate(); }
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

    // The letters get the fill, and keep theirs when it is none. A plain pen is for the frame.
    bool TakePaint(ObjectRef object, AttributeRef paint, bool forPen) override {
        if (!IsTextObject(object) || (forPen && GetFillKind(paint) <= kFillColor)) return false;
        if (paint) (forPen ? SetTextPenInk : SetTextObjectFill)(object, paint);
        return true;
    }

    Fixed MarginOf(const Object& object) override {
        constexpr Fixed kFlowBar = 9 * kFixedOne;
        return IsChainFrame(object) ? kFlowBar : 0;
    }
} texts;

// A click beside its lines is meant for the shape, which has the same frame and lies below.
std::optional<Outline> LinesInShape(ObjectRef object) {
    const CurrentText text(object);
    if (!text || !(text->flags & kTextInsideShape)) return {};
    const std::shared_ptr<const TextLayout> layout = LayOut(*text);
    Outline lines;
    for (const TextLine& line : layout->lines)
        if (line.width > 0)
            lines.push_back(RectCurve({ToFixed(line.top), ToFixed(line.left), ToFixed(line.top + line.height),
                                       ToFixed(line.left + line.width)}));
    return Mapped(std::move(lines), LayoutToObject(*text));
}

struct ShownTexts : ViewAddition {
    void DrawTextObject(ObjectRef object) override {
        ::DrawTextObject(object);
        DrawSpellingMarks(object);
    }
    std::optional<Outline> LinesInShape(ObjectRef object) override { return ::LinesInShape(object); }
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
