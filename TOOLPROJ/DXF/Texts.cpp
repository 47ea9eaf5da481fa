#include "TOOLPROJ/DXF/Texts.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Modules.h"

#include <cstring>

void LoadModuleText(char* text, int32_t id) {
    text[0] = 0;
    LoadStringA(moduleInstance, UINT(id), text, 80);
}

uint8_t GiveItemTip(DialogItemTip& tip, int32_t id) {
    constexpr size_t kLongestLine = 100;
    constexpr int16_t kWidth = 300;
    const CResString text = LoadResString(id);
    const size_t length = std::strlen(text);
    if (length <= 1) return 0;
    tip.text = host->AllocateBlock(int64_t(length + 1), kMovableZeroed);
    if (!tip.text) return 0;
    std::memcpy(tip.text, text, length + 1);
    tip.size = int16_t(length + 1);
    tip.width = length > kLongestLine ? kWidth : -1;
    tip.answered = 1;
    return 1;
}
