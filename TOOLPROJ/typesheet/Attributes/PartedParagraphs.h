// Paragraphs that reach from one linked frame into another.
#pragma once

#include "Core/API/TextRecords.h"

#include <functional>
#include <vector>

// Changes the letters of the selected paragraphs that stand in the frames before and behind this one, each
// frame's in a record of its own. Answers those frames, which are to be laid out.
std::vector<ObjectRef> ChangeInOtherFrames(TextRecord& text, const std::function<void(TextRecord&)>& change);
