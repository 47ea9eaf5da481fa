// Moving the seams of a chain to places that are given.
#include "TOOLPROJ/textkit/Flow/Flow.h"
#include "TOOLPROJ/textkit/Flow/Story.h"

#include <algorithm>
#include <deque>

namespace textkit {

namespace {

// Frames with their story, and where each one's stretch ends.
struct OpenFrames {
    bool Add(ObjectRef frame) {
        const FrameText& text = texts.emplace_back(frame);
        if (!text) return false;
        if (texts.size() == 1) story.beginsInParagraph = text->flags & kTextBeginsInParagraph;
        story.AppendRuns(*text);
        ends.push_back(story.Length());
        return true;
    }

    bool Store() {
        for (size_t i = 0; i < texts.size(); i++)
            if (!story.Write(i > 0 ? ends[i - 1] : 0, ends[i], *texts[i])) return false;
        for (const FrameText& text : texts) text.Store();
        return true;
    }

    Story story;
    std::deque<FrameText> texts;
    std::vector<int32_t> ends;
};

} // namespace

bool MoveTextOn(ObjectRef frame, ObjectRef next) {
    OpenFrames open;
    if (!open.Add(frame) || !open.Add(next)) return false;
    open.ends[0] = 0;
    return open.Store();
}

bool ReflowChainTo(ObjectRef frame, int32_t length, int32_t carried) {
    if (!IsFlowText(frame)) return false;
    const Chain chain = ChainOf(frame);
    OpenFrames open;
    if (!std::ranges::all_of(chain, [&](ObjectRef each) { return open.Add(each); })) return false;
    const auto place = size_t(std::ranges::find(chain, frame) - chain.begin());
    const auto within = [&](int64_t position) {
        return int32_t(std::clamp<int64_t>(position, 0, open.story.Length()));
    };
    const int32_t start = place > 0 ? within(int64_t(open.ends[place - 1]) - carried) : 0;
    for (size_t i = 0; i < chain.size(); i++)
        open.ends[i] = i + 1 == place ? start
                       : i < place    ? std::min(open.ends[i], start)
                                      : std::max({open.ends[i], start, within(int64_t(start) + length)});
    if (!open.Store()) return false;
    if (TextRecord* const edited = host->GetFrameTextRecord(hostGlobals->currentView->editedObject))
        host->RelayoutScratchText(edited);
    return true;
}

bool SeparateStory(const Chain& chain) {
    if (std::ranges::none_of(chain, StoredLengthOf)) return true;
    const FrameText head(chain.front());
    if (!head) return false;
    Story story;
    story.AppendSeparator(*head);
    story.AppendRuns(*head);
    if (!story.Write(0, story.Length(), *head)) return false;
    head.Store();
    return true;
}

} // namespace textkit
