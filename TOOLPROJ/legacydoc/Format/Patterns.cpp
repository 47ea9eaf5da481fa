#include "TOOLPROJ/legacydoc/Format/Patterns.h"

#include "TOOLPROJ/legacydoc/Module/Resources.h"

namespace {
constexpr uint8_t kModeOr = 9, kModeXor = 10, kModeClear = 11, kModeInverseCopy = 12, kLastMode = 15;

// Answers how many pixels show the foreground.
template <class Color>
int ApplyMode(Pattern pattern, uint8_t mode, Color& foreground, Color& background, Color black, Color white) {
    int shown = CountSetPixels(pattern);
    if (mode >= kModeInverseCopy && mode <= kLastMode) {
        shown = kPatternPixels - shown;
        mode -= kModeInverseCopy - kModeCopy;
    }
    if (mode == kModeXor) foreground = black;
    if (mode == kModeClear) foreground = background;
    if (mode >= kModeOr && mode <= kModeClear) background = white;
    return shown;
}

FieldReader LoadDefaultPattern(int percent) {
    constexpr int kShades = 65;
    const int shade = std::min(percent * kShades / 100, kShades - 1);
    return FieldReader(ModuleResource("PATT", 2), false).At(2 + shade * int64_t(sizeof(Pattern)));
}
} // namespace

Pattern GetPattern(const LegacyDocState& state, uint8_t number) {
    constexpr int kLastOfFile = 153;
    FieldReader rows =
        number > kLastOfFile
            ? LoadDefaultPattern(number - kLastOfFile)
            : state.Fields(Contents(state.patterns)).At((number - 1) * int64_t(sizeof(Pattern)));
    Pattern pattern;
    pattern.fill(0xFF);
    std::ranges::copy(rows.Take(sizeof pattern), pattern.begin());
    return pattern;
}

PatternKind CmykForPatternMode(Pattern pattern, uint8_t mode, CMYKColor& foreground, CMYKColor& background) {
    const int shown = ApplyMode(pattern, mode, foreground, background, {0, 0, 0, 0xFFFF}, {0, 0, 0, 0});
    return shown == 0                ? PatternKind::Background
           : shown == kPatternPixels ? PatternKind::Foreground
                                     : PatternKind::Mixed;
}

std::optional<RGBColor> ColorsForPatternMode(Pattern pattern, uint8_t mode, RGBColor foreground,
                                             RGBColor background) {
    const int shown = ApplyMode(pattern, mode, foreground, background, kBlack, kWhite);
    if (shown % kPatternPixels) return std::nullopt;
    return shown ? foreground : background;
}

RGBColor MeanColor(Pattern pattern, uint8_t mode, RGBColor foreground, RGBColor background) {
    const int shown = ApplyMode(pattern, mode, foreground, background, kBlack, kWhite);
    return MeanColor(shown, foreground, background);
}
