#include "TOOLPROJ/Speller/Checking/Seams.h"

#include "Core/API/TextFlow.h"
#include "TOOLPROJ/Speller/Dictionaries/Files.h"

#include <algorithm>

namespace {
// The links of a damaged document may lead in circles.
constexpr int kMostFrames = 10000, kMostEmptyFrames = 100; // in a row

// The nearest one that holds text.
ObjectRef FrameBeside(ObjectRef frame, ObjectRef TextFlowLinks::*direction) {
    for (int passed = 0; passed < kMostEmptyFrames; ++passed) {
        const TextFlowLinks* const links = host->GetTextFlowRecord(InfoOfText(frame).extension);
        frame = links ? links->*direction : ObjectRef{};
        if (!IsTextObject(frame)) break;
        if (!CharactersIn(frame).empty()) return frame;
    }
    return kNoObject;
}

std::string_view CharactersBeside(ObjectRef frame, ObjectRef TextFlowLinks::*direction) {
    const ObjectRef beside = FrameBeside(frame, direction);
    return beside == kNoObject ? std::string_view() : CharactersIn(beside);
}
} // namespace

int32_t LengthBefore(ObjectRef frame) {
    int32_t length = 0;
    for (int passed = 0; passed < kMostFrames; ++passed) {
        frame = FrameBeside(frame, &TextFlowLinks::previous);
        if (frame == kNoObject) break;
        length += int32_t(CharactersIn(frame).size());
    }
    return length;
}

ObjectRef FrameBehind(ObjectRef frame) {
    return FrameBeside(frame, &TextFlowLinks::next);
}

std::string_view CharactersBefore(ObjectRef frame) {
    return CharactersBeside(frame, &TextFlowLinks::previous);
}

bool IsPartOfCorrectWord(const Word& word, ObjectRef frame) {
    if (!IsTextObject(frame)) return false;
    const std::string_view text = CharactersIn(frame);
    std::string whole(word.In(text));
    if (word.start == 0) {
        const std::string_view before = CharactersBefore(frame);
        const auto start = std::find_if_not(before.rbegin(), before.rend(), IsWordCharacter).base();
        whole.insert(whole.begin(), start, before.end());
    }
    if (size_t(word.start + word.length) == text.size()) {
        const std::string_view behind = CharactersBeside(frame, &TextFlowLinks::next);
        whole.append(behind.begin(), std::ranges::find_if_not(behind, IsWordCharacter));
    }
    int32_t position = 0;
    const std::optional<Word> joined = NextWord(whole, position);
    return whole.size() > size_t(word.length) && joined && !IsMisspelled(joined->letters);
}
