#include "Platform/Host/Document/Text/KeptTexts.h"

#include "Core/API/TextEvents.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Editor/Editor.h"
#include "Platform/Host/Document/Text/Paragraphs.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Difference.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

namespace {
class WholeText;
struct LatestText {
    WholeText* record = nullptr;
};

// A text that is changed many times over has as many records, each much like the next: so a record keeps only
// the difference to the next one until that is undone.
class WholeText : public KeptText {
public:
    explicit WholeText(ObjectRef object) {
        StoreEditedText();
        for (const ObjectRef reference : ChainOf(object))
            if (const Object* frame = FindObject(reference))
                CopyState(*frame, frames.emplace_back(reference, ObjectState{}).second);
    }
    ~WholeText() override {
        if (older) older->RestoreData();
        if (newer) newer->older = nullptr;
        if (WholeText*& latest = State<LatestText>().record; latest == this) latest = nullptr;
        for (auto& [reference, state] : frames) FreeState(state);
    }

    void Join() override {
        WholeText* const former = std::exchange(State<LatestText>().record, this);
        if (!former || !std::ranges::equal(frames, former->frames, {}, &Frame::first, &Frame::first)) return;
        for (size_t i = 0; i < frames.size(); ++i) {
            ObjectState& state = former->frames[i].second;
            former->differences.emplace_back(DataOf(state), DataOf(frames[i].second));
            DisposeBlock(std::exchange(state.data, nullptr));
        }
        older = former;
        former->newer = this;
    }

    bool IsOf(ObjectRef object) const { return frames.size() == 1 && frames[0].first == object; }

private:
    using Frame = std::pair<ObjectRef, ObjectState>;

    static std::string_view DataOf(const ObjectState& state) {
        return {reinterpret_cast<const char*>(static_cast<const uint8_t*>(state.data)),
                state.data ? size_t(state.dataSize) : 0};
    }

    void RestoreData() {
        if (!newer) return;
        newer->RestoreData();
        for (size_t i = 0; i < frames.size(); ++i) {
            const std::string data = differences[i].Apply(DataOf(newer->frames[i].second));
            StoreData(frames[i].second, data.data(), int32_t(data.size()));
        }
        differences.clear();
        std::exchange(newer, nullptr)->older = nullptr;
    }

    void ExchangeTexts() override {
        RestoreData();
        if (older) older->RestoreData();
        for (auto& [reference, state] : frames) {
            Object* frame = FindObject(reference);
            if (!frame) continue;
            NotifyObjectChange(reference, true);
            std::swap(frame->data, state.data);
            std::swap(frame->dataSize, state.dataSize);
            std::swap(frame->contents, state.contents);
            std::swap(frame->header.localBounds, state.header.localBounds);
            NotifyObjectChange(reference, false);
        }
        if (!frames.empty()) FlowAfterUndo(frames.front().first);
    }

    std::vector<Frame> frames;
    WholeText *older = nullptr, *newer = nullptr;
    std::vector<Difference> differences; // of each frame's data, in its place while there is a newer record
};

// Some letters of a text, with its styles and formats.
class Letters {
public:
    Letters(const TextRecord& text, int32_t start, int32_t end)
        : characters(CharactersOf(text).substr(size_t(start), size_t(end - start))), textLength(text.length),
          runs(ReadRuns(text)), paragraphs(ReadParagraphs(text)), paragraphFormat(text.paragraphFormat),
          frame(FrameOf(text)) {
        for (int16_t i = 0; i < text.runs->styleCount; ++i)
            if (text.styles[i].useCount) held.push_back(text.styles[i]);
        for (const TextStyle& style : held) ForEachAttribute(style, RetainAttribute);
    }
    Letters(const Letters&) = delete;
    ~Letters() {
        for (const TextStyle& style : held) ForEachAttribute(style, ReleaseAttribute);
    }

    const TextRuns& Runs() const { return runs; }

    // Forgets the styles that the text also has in another state, from which this one will come back.
    void KeepDifferenceTo(const TextRuns& other, int32_t otherLength) {
        const auto isSame = [](const StyledRun& own, const StyledRun& others, int32_t shift) {
            return own.start + shift == others.start && HaveSameLook(own.style, others.style);
        };
        size_t first = 0, end = runs.size(), otherEnd = other.size();
        while (first < end && first < otherEnd && isSame(runs[first], other[first], 0)) ++first;
        if (first > 0) --first; // it may end elsewhere
        while (end > first + 1 && otherEnd > first + 1 &&
               isSame(runs[end - 1], other[otherEnd - 1], otherLength - textLength))
            --end, --otherEnd;
        before = runs[first].start;
        behind = end < runs.size() ? textLength - runs[end].start : 0;
        runs = TextRuns(runs.begin() + ptrdiff_t(first), runs.begin() + ptrdiff_t(end));
    }

    void PutInto(TextRecord& text, int32_t start, int32_t end) const {
        const TextRuns all = AllRuns(ReadRuns(text), text.length);
        ReplaceCharacters(text, start, end, characters, nullptr);
        WriteRuns(text, all);
        WriteParagraphs(text, paragraphs);
        text.paragraphFormat = paragraphFormat;
        SetFrame(text, frame);
        RelayoutScratchText(&text);
    }

private:
    TextRuns AllRuns(TextRuns present, int32_t length) const {
        const size_t first = SplitRuns(present, before, length);
        const size_t rest = behind ? SplitRuns(present, length - behind, length) : present.size();
        TextRuns all(present.begin(), present.begin() + ptrdiff_t(first));
        all.insert(all.end(), runs.begin(), runs.end());
        for (size_t i = rest; i < present.size(); ++i) {
            all.push_back(present[i]);
            all.back().start += textLength - length;
        }
        return all;
    }

    const std::string characters;
    const int32_t textLength;
    int32_t before = 0, behind = 0; // characters of the text whose styles aren't in the runs
    TextRuns runs;
    const Paragraphs paragraphs;
    const int16_t paragraphFormat;
    const FixedRect frame;
    std::vector<TextStyle> held; // with their attributes
};

class SelectedLetters;
struct LatestLetters {
    SelectedLetters* record = nullptr;
    EditStamp stamp{}; // since when nothing else was recorded
};

class SelectedLetters : public KeptText {
public:
    SelectedLetters(ObjectRef object, const TextRecord& text)
        : object(object), start(text.selectionStart), behind(text.length - text.selectionEnd),
          letters(std::make_unique<Letters>(text, text.selectionStart, text.selectionEnd)) {
        const auto [former, stamp] = std::exchange(State<LatestLetters>(), {});
        if (former && former->object == object && stamp == GetEditStamp())
            former->letters->KeepDifferenceTo(letters->Runs(), text.length);
    }
    ~SelectedLetters() override {
        if (State<LatestLetters>().record == this) State<LatestLetters>() = {};
    }

    void Join() override { State<LatestLetters>() = {this, GetEditStamp()}; }

private:
    void ExchangeTexts() override {
        const OwnedRecord text = RecordOf(object);
        if (!text || text->length < start + behind) return;
        const int32_t end = text->length - behind;
        auto present = std::make_unique<Letters>(*text, start, end);
        NotifyObjectChange(object, true);
        letters->PutInto(*text, start, end);
        StoreText(*text, object);
        NotifyObjectChange(object, false);
        present->KeepDifferenceTo(ReadRuns(*text), text->length);
        letters = std::move(present);
    }

    const ObjectRef object;
    const int32_t start, behind; // how many letters lie before and behind them
    std::unique_ptr<Letters> letters;
};
} // namespace

// A text that is opened to change it as an object has no caret to come back to.
KeptText::KeptText() {
    if (!hostGlobals->applyingToObjects) editing = EditingNow();
}

KeptText::~KeptText() {
    if (entry) DisposeListener(entry);
}

void KeptText::Exchange() {
    EditingPlace now = EditingNow();
    if (now.state.object == kNoObject) now = EditingLeft();
    EndEditing(true);
    ExchangeTexts();
    if (editing.state.object != kNoObject) ResumeEditingLater(std::exchange(editing, std::move(now)));
}

std::unique_ptr<KeptText> KeepWholeText(ObjectRef object) {
    return std::make_unique<WholeText>(object);
}

std::unique_ptr<KeptText> KeepSelectedLetters() {
    const ViewRecord& view = *hostGlobals->currentView;
    const WholeText* const latest = State<LatestText>().record;
    const TextRecord* const text = view.text;
    if (!text || text->flags & kTextHasExtension || !latest || !latest->IsOf(view.editedObject))
        return nullptr;
    return std::make_unique<SelectedLetters>(view.editedObject, *text);
}
