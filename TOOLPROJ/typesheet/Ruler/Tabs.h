// The tab stops of paragraphs, as values.
#pragma once

#include "Core/API/TextRecords.h"

#include <vector>

bool operator==(const TabStop& first, const TabStop& second);

// The stops ascend, unless the Tabs dialog has moved one past another.
struct Tabs {
    Fixed defaultInterval = 36 * kFixedOne;
    std::vector<TabStop> stops;

    Tabs() = default;
    explicit Tabs(const TabSet& set)
        : defaultInterval(set.defaultInterval), stops(set.stops, set.stops + set.stopCount) {}
    bool operator==(const Tabs&) const = default;

    std::vector<uint8_t> Bytes() const; // of a TabSet

    // Before the first stop that lies beyond it; answers its number, from 1.
    int32_t Insert(const TabStop& stop);
    void RemoveAt(Fixed position);
};

struct MergedTab {
    TabStop stop;
    bool isMixed; // not in every paragraph
};

// Ascending until one of the paragraphs has no more stops; the rest comes paragraph by paragraph.
std::vector<MergedTab> MergeParagraphTabs(const std::vector<Tabs>& paragraphs);
