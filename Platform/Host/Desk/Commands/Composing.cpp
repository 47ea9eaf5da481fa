// The input method, as whoever edits a text meets it.
#include "Core/API/TextEvents.h"
#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Desk/Commands/Typing.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <utility>

namespace {
class RangeList {
public:
    RangeList(std::initializer_list<InputRange> ranges)
        : bytes(sizeof(InputRangeList) + ranges.size() * sizeof(InputRange)) {
        Get()->count = int16_t(ranges.size());
        std::ranges::copy(ranges, Get()->ranges);
    }
    InputRangeList* Get() { return reinterpret_cast<InputRangeList*>(bytes.data()); }

private:
    std::vector<uint8_t> bytes;
};
} // namespace

bool ComposeText(const std::vector<std::string>& stages) {
    constexpr int16_t kRawText = 2;
    int32_t base = 0, length = 0;
    if (!host->SendToolEvent(kMsgCompositionStart, &base)) return false;
    WatchTyping();
    for (const std::string& text : stages) {
        const auto before = std::exchange(length, int32_t(text.size()));
        RangeList replacements{{0, before, 0}, {0, length, 0}}, attributes{{0, length, kRawText}};
        CompositionParams params{replacements.Get(), text.c_str(), attributes.Get(), base, length};
        host->SendToolEvent(kMsgCompositionUpdate, &params);
    }
    CompositionFinishParams composed{base, length};
    host->SendToolEvent(kMsgCompositionFinish, &composed);
    return true;
}
