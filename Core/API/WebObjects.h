// The objects of the button and animation modules, as far as the HTML export knows them.
#pragma once

#include "Core/API/Types.h"

constexpr OwnerCode kToolCodeButton = FourCC("CWEB");
constexpr int32_t kButtonNormal = 0, kButtonOver = 1, kButtonDown = 2;
struct WebButtonData {
    int32_t reserved[2];
    int32_t normalLook, downLook, overLook; // 0 for a look that it doesn't have
    int32_t state;                          // the look that is drawn
};

constexpr OwnerCode kOwnerAnimatedGif = FourCC("AnGf");
constexpr int32_t kAnimationIsExported = -1;
struct AnimatedGifData {
    int32_t state; // the frame that is drawn
    Block<char> gif;
};
