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

// Of some letters in a text, and all of its styles and formats.
class Letters {
public:
    Letters(const TextRecord& text, int32_t start, int32_t end)
        : characters(CharactersOf(text).substr(size_t(start), size_t(end - start))), runs(ReadRuns(text)),
          paragraphs(ReadParagraphs(text)), paragraphFormat(text.paragraphFormat), frame(FrameOf(text)) {
        for (const StyledRun& run : runs) ForEachAttribute(run.style, RetainAttribute);
    }
    Letters(Letters&& other) noexcept = default;
    Letters& operator=(Letters&& other) noexcept {
        std::swap(characters, other.characters);
        std::swap(runs, other.runs);
        std::swap(paragraphs, other.paragraphs);
        std::swap(paragraphFormat, other.paragraphFormat);
        std::swap(frame, other.frame);
        return *this;
    }
    ~Letters() {
        for (const StyledRun& run : runs) ForEachAttribute(run.style, ReleaseAttribute);
    }

    void PutInto(TextRecord& text, int32_t start, int32_t end) const {
        ReplaceCharacters(text, start, end, characters, nullptr);
        WriteRuns(text, runs);
        WriteParagraphs(text, paragraphs);
        text.paragraphFormat = paragraphFormat;
        SetFrame(text, frame);
        RelayoutScratchText(&text);
    }

private:
    std::string characters;
    TextRuns runs;
    Paragraphs paragraphs;
    int16_t paragraphFormat;
    FixedRect frame;
};

class SelectedLetters : public KeptText {
public:
    SelectedLetters(ObjectRef object, const TextRecord& text)
        : object(object), start(text.selectionStart), behind(text.length - text.selectionEnd),
          letters(text, text.selectionStart, text.selectionEnd) {}

private:
    void ExchangeTexts() override {
        const OwnedRecord text = RecordOf(object);
        if (!text || text->length < start + behind) return;
        const int32_t end = text->length - behind;
        Letters present(*text, start, end);
        NotifyObjectChange(object, true);
        letters.PutInto(*text, start, end);
        StoreText(*text, object);
        NotifyObjectChange(object, false);
        letters = std::move(present);
    }

    const ObjectRef object;
    const int32_t start, behind; // how many letters lie before and behind them
    Letters letters;
};
} // namespace

KeptText::~KeptText() {
    if (entry) DisposeListener(entry);
}

void KeptText::Exchange() {
    EditingPlace now = EditingNow();
    if (now.state.object == kNoObject) now = EditingLeft();
    EndEditing(true);
    ExchangeTexts();
    if (editing.state.object != kNoObject) ResumeEditingLater(std::exchange(editing, std::move(now)));
    SendNotification(kNotifyTextStyleApplied, nullptr);
}

std::unique_ptr<KeptText> KeepWholeText(ObjectRef object) {
    return std::make_unique<WholeText>(object);
}

std::unique_ptr<KeptText> KeepSelectedLetters() {
    constexpr int16_t kMostRuns = 100; // each record has all of them
    const ViewRecord& view = *hostGlobals->currentView;
    const WholeText* const latest = State<LatestText>().record;
    const TextRecord* const text = view.text;
    if (!text || text->flags & kTextHasExtension || text->runs->runCount > kMostRuns || !latest ||
        !latest->IsOf(view.editedObject))
        return nullptr;
    return std::make_unique<SelectedLetters>(view.editedObject, *text);
}
