#include "Platform/Host/Desk/Commands/TypingFont.h"

#include "Core/API/Attributes.h"
#include "Core/API/Text.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <utility>

int16_t TypingFont() {
    if (const TextRecord* text = GivenOrEdited(nullptr)) return TypingStyle(*text).font;
    TextSelectionStyleParams answer{};
    SendToolEvent(kMsgGetTextSelectionStyle, &answer);
    return answer.answered ? answer.style.font : int16_t(0);
}

void TypeInFont(int16_t font) {
    if (TextRecord* text = GivenOrEdited(nullptr)) {
        TextStyle style = TypingStyle(*text);
        style.font = font;
        return SetTypingStyle(*text, &style);
    }
    constexpr int16_t kApplyPending = 64;
    const TextStyle former = std::exchange(hostGlobals->pendingTextStyle, {});
    const uint32_t formerMask = std::exchange(hostGlobals->pendingTextStyleMask, kCharFont);
    hostGlobals->pendingTextStyle.font = font;
    ApplyTextStyleParams params{kNoObject, kApplyPending, {}};
    SendToolEvent(kMsgApplyTextStyle, &params);
    hostGlobals->pendingTextStyle = former;
    hostGlobals->pendingTextStyleMask = formerMask;
}
