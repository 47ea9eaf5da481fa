// The input method, as whoever edits a text meets it.
#include "Platform/Host/Desk/Commands/Composing.h"
#include "Core/API/Text.h"
#include "Core/API/TextEvents.h"
#include "Platform/Host/Desk/Commands/Typing.h"
#include "Platform/Host/Desk/Commands/TypingFont.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/Tools/Tools.h"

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

// The first that has them all, of the fonts that the letters would get one by one.
int16_t FontWithAll(const std::u16string& letters, int16_t given) {
    for (const FontRun& run : SetInFonts(letters, given))
        if (SetInFonts(letters, run.font).size() == 1) return run.font;
    return 0;
}
} // namespace

bool ComposeText(const std::vector<std::u16string>& stages) {
    constexpr int16_t kRawText = 2;
    int32_t base = 0, length = 0;
    if (!SendToolEvent(kMsgCompositionStart, &base)) return false;
    WatchTyping();
    std::u16string letters;
    for (const std::u16string& stage : stages) letters += stage;
    const int16_t given = TypingFont(), font = letters.empty() ? given : FontWithAll(letters, given);
    if (!font) {
        ShowAlert("No font here has all the letters that are composed.", "OK", "", "");
        return true;
    }
    if (font != given) TypeInFont(font);
    for (const std::u16string& stage : stages) {
        const std::string text = stage.empty() ? "" : SetInFonts(stage, font)[0].characters;
        const auto before = std::exchange(length, int32_t(text.size()));
        RangeList replacements{{0, before, 0}, {0, length, 0}}, attributes{{0, length, kRawText}};
        CompositionParams params{replacements.Get(), text.c_str(), attributes.Get(), base, length};
        SendToolEvent(kMsgCompositionUpdate, &params);
    }
    CompositionFinishParams composed{base, length};
    SendToolEvent(kMsgCompositionFinish, &composed);
    if (font != given) TypeInFont(given);
    return true;
}
