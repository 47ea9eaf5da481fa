#include "TOOLPROJ/brushwork/Frame/PaintModes.h"

#include "Core/API/ZVTOOL.h"

#include <algorithm>

namespace {
constexpr PaintModeEngine kAllItems[] = {
    kNormal, kDissolve, kNoMode,     kMultiply, kScreen, kOverlay,    kSoftLight, kHardLight, kNoMode,
    kDarken, kLighten,  kDifference, kNoMode,   kHue,    kSaturation, kColor,     kLuminosity};
constexpr PaintModeEngine kFewItems[] = {kNormal, kNoMode,     kDarken, kLighten,   kNoMode,
                                         kHue,    kSaturation, kColor,  kLuminosity};

PaintModeEngine ModeOfItem(const ModesMenu* menu, int32_t item) {
    if (!menu || item < 1 || size_t(item) > menu->modes.size()) return kNormal;
    return std::max(menu->modes[size_t(item - 1)], kNormal);
}
} // namespace

const ModesMenu kPaintModes{.modes = kAllItems, .namesThreshold = true};
const ModesMenu kBlendModes{.modes = kAllItems};
const ModesMenu kStampModes{.modes = kAllItems, .namesThreshold = true, .firstDimmed = kHue};
const ModesMenu kFilterModes{.modes = kFewItems, .firstDimmed = kHue};
const ModesMenu kSmudgeModes{.modes = kFewItems, .firstDimmed = kDarken, .dropsDimmed = true};
const ModesMenu kOwnModes{};

bool SuitsImage(PaintModeEngine mode, ImageMode imageMode) {
    const bool hasInks = imageMode == kRgbMode || imageMode == kCmykMode;
    if (mode >= kHue) return hasInks || imageMode == kLabMode;
    return mode <= kDissolve || hasInks || imageMode == kGrayMode || imageMode == kMultichannelMode ||
           imageMode == kDuotoneMode;
}

bool ModesMenu::IsOffered(PaintModeEngine mode, ImageMode imageMode) const {
    return SuitsImage(mode, imageMode) && (firstDimmed == kNoMode || mode < firstDimmed);
}

PaintModeEngine MapPaintModeToEngine(const ModesMenu* menu, int32_t item, ImageMode imageMode) {
    const PaintModeEngine mode = ModeOfItem(menu, item);
    if (HasFixedColors(imageMode) && mode != kDissolve) return kThreshold;
    return mode >= kHue && !SuitsImage(mode, imageMode) ? kNormal : mode;
}

int16_t MapEngineModeToMenuItem(const ModesMenu& menu, int32_t mode) {
    const auto found = std::ranges::find(menu.modes, mode == kThreshold ? int32_t(kNormal) : mode);
    return int16_t(mode == kNoMode || found == menu.modes.end() ? 0 : found - menu.modes.begin() + 1);
}

void NameFirstMode(MenuRef menu, ImageMode imageMode) {
    constexpr int32_t kThresholdText = 18003, kNormalText = 18004;
    host->SetMenuItemText(host->GetMenuItem(menu, 1),
                          LoadResString(HasFixedColors(imageMode) ? kThresholdText : kNormalText));
}

int16_t BuildModesMenu(const ModesMenu& modes, MenuRef menu, int32_t chosenItem, ImageMode imageMode) {
    if (modes.namesThreshold) NameFirstMode(menu, imageMode);
    int32_t position = 0;
    for (const PaintModeEngine mode : modes.modes)
        host->SetMenuItemEnabled(host->GetMenuItem(menu, ++position),
                                 mode != kNoMode && modes.IsOffered(mode, imageMode));
    const PaintModeEngine chosen = ModeOfItem(&modes, chosenItem);
    const bool isKept =
        modes.dropsDimmed ? modes.IsOffered(chosen, imageMode) : SuitsImage(chosen, imageMode);
    return isKept && chosenItem != 0 ? int16_t(chosenItem) : kNoItem;
}
