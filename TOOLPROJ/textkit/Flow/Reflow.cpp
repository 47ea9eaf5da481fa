// One pass fills frame after frame from a stretch of the story, which grows by the text of the following
// frames as far as it is needed. A frame lays out little more than it can take, so a pass costs as much as
// the frames that it touches. Nothing is stored before all records are made.
#include "TOOLPROJ/textkit/Flow/Flow.h"
#include "TOOLPROJ/textkit/Flow/Story.h"

#include <algorithm>
#include <deque>

namespace textkit {

namespace {

// Where a frame is cut depends on this many characters behind the cut, or fewer.
constexpr int32_t kLookAhead = 256;

struct CaretMove {
    ObjectRef from, to;
    int32_t start, end;
};

// Whoever had the text laid out still holds its record, so the editing moves on afterwards.
uint8_t MoveEditing(ListenerRef call, void*, uint32_t message, void*) {
    if (message != kMsgDeferredCallDue) return 0;
    const CaretMove move = *static_cast<CaretMove*>(host->GetListenerData(call));
    const ViewRecord* view = hostGlobals->currentView;
    if (!view || view->editedObject != move.from || !IsText(move.to)) return 1;
    if (IsOverflowFrame(move.to)) {
        host->LeaveTextEditing();
        host->LeaveToolMode();
        host->AddToSelection(move.from);
    } else if (host->InsertObject(move.to) == 0) {
        host->SetTextSelection(move.start, move.end, nullptr);
        hostGlobals->selectionAnchor = move.start;
        host->RecordSelectionMove(move.to);
        host->RevealTextSelection(nullptr);
        host->FinishFlowChange(0);
    }
    return 1;
}

int32_t MostWidowLines(const TextRecord& text) {
    int32_t most = 0;
    for (int32_t i = 0; i < text.paragraphs->formatCount; i++)
        most = std::max<int32_t>(most, text.paragraphs->formats[i].widowLines);
    return most;
}

class FlowPass {
public:
    // `given` is the host's record of the first frame, if it has one open.
    FlowPass(ObjectRef first, ObjectRef last, TextRecord* given) : first(first), last(last), given(given) {}

    void Run() {
        if (!PullIntoPrevious()) return;
        for (int32_t cut = 0; filled < frames.size() || PullFromNext();) {
            Frame& frame = frames[filled++];
            frame.newStart = cut;
            frame.newEnd = cut = NextOf(frame.object) ? Fill(frame) : story.Length();
            if (hasFailed) return;
            if (frame.isPastChange && cut == frame.end && IsNextUntouched()) break;
        }
        // Characters are left over only in a ring, which has no overflow frame.
        if (!hasFailed && frames[filled - 1].newEnd == frames[filled - 1].end) Store();
    }

private:
    struct Frame {
        explicit Frame(ObjectRef object) : object(object), scratch(object) {}

        ObjectRef object;
        ScratchText scratch;
        int32_t start = 0, end = 0, newStart = 0, newEnd = 0; // in the story
        uint32_t flags = 0;                                   // as it was loaded
        Story::FormatIndex format = 0;
        bool isPastChange = false; // the last of the changed frames, or behind it
    };

    TextRecord* OpenRecordOf(ObjectRef object) const {
        return given && object == first ? given : host->GetFrameTextRecord(object);
    }

    bool Load(ObjectRef object) {
        if (TextRecord* const open = OpenRecordOf(object)) host->DrawTextRecord(open, object);
        const bool followsChange = !frames.empty() && frames.back().isPastChange;
        Frame& frame = frames.emplace_back(object);
        TextRecord* const text = frame.scratch.Get();
        hasFailed = !text || !FlowRecordIn(*text);
        if (hasFailed) return false;
        frame.flags = text->flags;
        frame.format = story.FirstFormatOf(*text);
        frame.isPastChange = followsChange || object == last;
        if (frames.size() == 1)
            story.beginsInParagraph = PreviousOf(object) && frame.flags & kTextBeginsInParagraph;
        if (object == first && takesFormat) story.SetLastParagraphFormat(frame.format);
        frame.start = story.Length();
        story.AppendRuns(*text);
        frame.end = story.Length();
        return true;
    }

    // The frames before the first changed one may have room for its first words now.
    bool PullIntoPrevious() {
        takesFormat = given && HasFirstFormatChanged();
        ObjectRef start = first;
        bool needsParagraph = takesFormat;
        ObjectRef parted = given ? ObjectRef{} : FirstPartedParagraph();
        for (int32_t passed = 0; passed < kLookAhead || needsParagraph || parted;) {
            const ObjectRef before = PreviousOf(start);
            if (before == first) return false; // a ring
            if (!before) break;
            start = before;
            if (start == parted) parted = {};
            passed += StoredLengthOf(start);
            needsParagraph = needsParagraph && !HoldsReturn(start);
        }
        while (Load(start)) {
            if (start == first) return true;
            start = NextOf(start);
        }
        return false;
    }

    // Lines that are to be kept together, but had no frame that takes them, may find it in the changed ones.
    // Answers the frame in which the first of such paragraphs begins.
    ObjectRef FirstPartedParagraph() const {
        ObjectRef found{};
        for (ObjectRef frame = first, before; (before = PreviousOf(frame)) && before != first;
             frame = before) {
            const ScratchText scratch(frame);
            const TextRecord* const text = scratch.Get();
            if (text && text->flags & kTextBeginsInParagraph && text->paragraphFormat > 0 &&
                text->paragraphs->formats[text->paragraphFormat - 1].flags & kParagraphKeepTogether)
                found = before;
        }
        return found;
    }

    // The user gave the paragraph that reaches into the frame another format: it is for all of it.
    bool HasFirstFormatChanged() const {
        const ScratchText before(PreviousOf(first));
        if (!before.Get() || given->length == 0) return false;
        Story seam;
        seam.AppendRuns(*before.Get());
        return seam.FormatAt(seam.Length()) != seam.FirstFormatOf(*given);
    }

    static bool HoldsReturn(ObjectRef object) {
        const ScratchText text(object);
        return text.Get() && host->FindParagraphEnd(text.Get(), 0, text.Get()->length) < text.Get()->length;
    }

    bool PullFromNext() {
        const ObjectRef next = NextOf(frames.back().object);
        return !hasFailed && next && next != frames.front().object && Load(next);
    }

    bool MayTextFollow() const { return !frames.back().isPastChange || frames.back().flags & kTextGoesOn; }

    // Answers where the frame's text ends.
    int32_t Fill(Frame& frame) {
        TextRecord& text = *frame.scratch.Get();
        const int16_t extent = FlowRecordIn(text)->extent;
        constexpr int32_t kLargestGuess = 4096; // a whole story may just have been put into the frame
        int64_t offered =
            std::max(std::min(frame.end - frame.start, kLargestGuess), lastLength) + kLookAhead / 2;
        for (;; offered *= 2) {
            while (story.Length() <= frame.newStart + offered && MayTextFollow() && PullFromNext()) {
            }
            const auto end = int32_t(std::min<int64_t>(story.Length(), frame.newStart + offered));
            hasFailed = hasFailed || !story.Write(frame.newStart, end, text);
            if (hasFailed) return 0;
            host->RelayoutScratchText(&text);
            const int32_t spareLines = text.lineCount - LinesThatFit(text, extent);
            if (end == story.Length() || spareLines > 1 + MostWidowLines(text)) break;
        }
        lastLength = FitLines(text, extent);
        const bool partsLines = story.BeginsParagraph(frame.newStart) && CutsFirstParagraph(text, lastLength);
        return partsLines && FitsLater(frame) ? frame.newStart : frame.newStart + lastLength;
    }

    // Whether a frame behind this one has room for the whole paragraph at its start.
    bool FitsLater(const Frame& frame) {
        int32_t end;
        do {
            end = story.FindParagraphEnd(frame.newStart);
        } while (end == story.Length() && MayTextFollow() && PullFromNext());
        for (ObjectRef later = NextOf(frame.object); later && later != frames.front().object;
             later = NextOf(later)) {
            if (IsOverflowFrame(later)) return false;
            const ScratchText room(later);
            TextRecord* const text = room.Get();
            hasFailed = hasFailed || !text || !story.Write(frame.newStart, end, *text);
            if (hasFailed) return false;
            host->RelayoutScratchText(text);
            if (LinesThatFit(*text, FlowRecordIn(*text)->extent) == text->lineCount) return true;
        }
        return false;
    }

    bool BeginsAsBefore(const Frame& frame, int32_t start) const {
        return frame.format == story.FormatAt(start) &&
               story.BeginsParagraph(start) == !(frame.flags & kTextBeginsInParagraph);
    }

    bool IsNextUntouched() const {
        for (size_t i = filled; i < frames.size(); i++) {
            if (!BeginsAsBefore(frames[i], frames[i].start)) return false;
            if (frames[i].end > frames[i].start) break;
        }
        return true;
    }

    bool IsUnchanged(const Frame& frame) const {
        return frame.newStart == frame.start && frame.newEnd == frame.end && !takesFormat &&
               BeginsAsBefore(frame, frame.start) &&
               bool(frame.flags & kTextGoesOn) == (frame.end < story.Length());
    }

    // The selection keeps its characters, and the editing follows them into another frame.
    void CarrySelection(const Frame& frame, TextRecord& text, int32_t start, int32_t end) const {
        text.selectionStart = std::clamp(start - frame.newStart, 0, text.length);
        text.selectionEnd = std::clamp(end - frame.newStart, 0, text.length);
        const bool stays = start >= frame.newStart && start <= frame.newEnd;
        if (stays || &text != host->GetFrameTextRecord(frame.object)) return;
        size_t i = 0;
        while (i + 1 < filled && frames[i].newEnd < start) i++;
        const CaretMove move{frame.object, frames[i].object, start - frames[i].newStart,
                             end - frames[i].newStart};
        host->PostDeferredCall(host->NewHandler(MoveEditing), &move, sizeof move, 0);
    }

    void PushOverflow(const Frame& frame) const {
        TextRecord* const open = OpenRecordOf(frame.object);
        host->DrawTextRecord(frame.scratch.Get(), frame.object);
        if (!open) return;
        const int32_t start = frame.start + open->selectionStart, end = frame.start + open->selectionEnd;
        // The scratch record goes, and takes the former contents along.
        TextRecord& made = *frame.scratch.Get();
        std::swap(open->savedStyle, made.savedStyle);
        std::swap(*open, made);
        host->RelayoutScratchText(open);
        CarrySelection(frame, *open, start, end);
    }

    void Store() {
        std::vector<const Frame*> changed;
        for (size_t i = 0; i < filled; i++) {
            const Frame& frame = frames[i];
            if (IsUnchanged(frame)) continue;
            if (!story.Write(frame.newStart, frame.newEnd, *frame.scratch.Get())) return;
            changed.push_back(&frame);
        }
        for (const Frame* frame : changed) PushOverflow(*frame);
    }

    const ObjectRef first, last;
    TextRecord* const given;
    Story story;
    std::deque<Frame> frames;
    size_t filled = 0;      // frames that have their new range
    int32_t lastLength = 0; // of the frame filled last, as a guess for the next
    bool takesFormat = false, hasFailed = false;
};

uint8_t RunTextChanges(ListenerRef call, void*, uint32_t message, void*) {
    if (message != kMsgDeferredCallDue) return 0;
    for (const ObjectRef frame : state.textChanges.Take(call)) Reflow(frame, frame);
    return 1;
}

void QueueTextChange(ObjectRef frame) {
    state.textChanges.Add(frame, RunTextChanges, kLayoutPriority);
}

bool HasSoundLinks(const TextFlowLinks& links) {
    return IsFlowText(links.frame) && PreviousOf(links.frame) == links.previous &&
           NextOf(links.frame) == links.next;
}

} // namespace

void Reflow(ObjectRef first, ObjectRef last) {
    if (IsFlowText(first)) FlowPass(first, last, nullptr).Run();
}

void LayoutLinkedText(TextRecord& text) {
    const TextFlowLinks* const found = FlowRecordIn(text);
    if (!found) return;
    const TextFlowLinks links = *found;
    if (!HasSoundLinks(links)) {
        for (const ObjectRef frame : {links.previous, links.frame, links.next}) QueueChainRepair(frame);
    } else if (state.textFlowMode == kDefersLayouts) {
        QueueTextChange(links.frame);
    } else {
        FlowPass(links.frame, links.frame, &text).Run();
    }
}

} // namespace textkit
