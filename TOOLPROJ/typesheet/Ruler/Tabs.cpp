#include "TOOLPROJ/typesheet/Ruler/Tabs.h"

#include <algorithm>
#include <cstring>
#include <span>

bool operator==(const TabStop& first, const TabStop& second) {
    return std::memcmp(&first, &second, sizeof first) == 0;
}

std::vector<uint8_t> Tabs::Bytes() const {
    const auto count = int16_t(std::min<size_t>(stops.size(), INT16_MAX));
    std::vector<uint8_t> bytes(TabSetSize(count));
    auto& set = *reinterpret_cast<TabSet*>(bytes.data());
    set.defaultInterval = defaultInterval;
    set.stopCount = count;
    std::copy_n(stops.begin(), count, set.stops);
    return bytes;
}

int32_t Tabs::Insert(const TabStop& stop) {
    const auto beyond =
        std::ranges::find_if(stops, [&](const TabStop& other) { return other.position > stop.position; });
    const auto place = stops.insert(beyond, stop);
    return int32_t(place - stops.begin()) + 1;
}

void Tabs::RemoveAt(Fixed position) {
    if (const auto found = std::ranges::find(stops, position, &TabStop::position); found != stops.end())
        stops.erase(found);
}

std::vector<MergedTab> MergeParagraphTabs(const std::vector<Tabs>& paragraphs) {
    using Rest = std::span<const TabStop>;
    std::vector<Rest> rests;
    for (const Tabs& tabs : paragraphs) rests.emplace_back(tabs.stops);
    std::vector<MergedTab> merged;
    while (!rests.empty() && std::ranges::none_of(rests, &Rest::empty)) {
        MergedTab next{std::ranges::min(rests, {}, [](Rest rest) { return rest[0].position; })[0], false};
        for (Rest& rest : rests) {
            if (rest[0].position == next.stop.position)
                rest = rest.subspan(1);
            else
                next.isMixed = true;
        }
        merged.push_back(next);
    }
    for (const Rest rest : rests)
        for (const TabStop& stop : rest) merged.push_back({stop, true});
    return merged;
}
