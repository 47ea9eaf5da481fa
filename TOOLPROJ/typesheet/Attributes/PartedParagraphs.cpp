#include "TOOLPROJ/typesheet/Attributes/PartedParagraphs.h"

#include "Core/API/TextFlow.h"
#include "TOOLPROJ/typesheet/Attributes/Targets.h"
#include "TOOLPROJ/typesheet/Module.h"

#include <algorithm>
#include <utility>

namespace {
// Each selects what the record has of a paragraph and answers whether that goes on in the next frame of its
// direction. Frames without letters are passed by.
bool SelectFromLastStart(TextRecord& text) {
    text.selectionStart = host->FindParagraphStart(&text, text.length);
    text.selectionEnd = text.length;
    return text.selectionStart == 0 && (text.length == 0 || text.flags & kTextBeginsInParagraph);
}

bool SelectToFirstEnd(TextRecord& text) {
    const int32_t end = host->FindParagraphEnd(&text, 0, text.length);
    text.selectionStart = 0;
    text.selectionEnd = std::min(end + 1, text.length);
    return end == text.length;
}

bool IsLocked(ObjectRef frame) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const LayerRef layer = pages.GetObjectLayer(frame); // none for what finds no room
    return host->IsObjectEditLocked(frame) || (layer && !pages.IsLayerEditable(layer));
}

void ChangeBeside(const TextRecord& text, ObjectRef TextFlowLinks::*direction, bool (*select)(TextRecord&),
                  const std::function<void(TextRecord&)>& change, std::vector<ObjectRef>& frames) {
    const auto beside = [&](const TextRecord& record) {
        const TextFlowLinks* const links = host->GetTextFlowRecord(record.extension);
        return links ? links->*direction : ObjectRef{};
    };
    for (ObjectRef frame = beside(text), next{}; frame; frame = std::exchange(next, {})) {
        if (frame == EditedObject() || std::ranges::find(frames, frame) != frames.end()) return; // a ring
        frames.push_back(frame);
        ChangeFrame(frame, [&](TextRecord& part) {
            if (select(part)) next = beside(part);
            if (part.length > 0 && !IsLocked(frame)) change(part);
        });
    }
}
} // namespace

std::vector<ObjectRef> ChangeInOtherFrames(TextRecord& text, const std::function<void(TextRecord&)>& change) {
    std::vector<ObjectRef> frames;
    const int32_t last = std::max(text.selectionStart, text.selectionEnd - 1);
    if (text.flags & kTextBeginsInParagraph && host->FindParagraphStart(&text, text.selectionStart) == 0)
        ChangeBeside(text, &TextFlowLinks::previous, SelectFromLastStart, change, frames);
    if (host->FindParagraphEnd(&text, last, text.length) == text.length)
        ChangeBeside(text, &TextFlowLinks::next, SelectToFirstEnd, change, frames);
    return frames;
}
