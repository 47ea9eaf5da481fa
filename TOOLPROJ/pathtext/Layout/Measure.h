// The form and the size of single characters.
#pragma once

#include "TOOLPROJ/pathtext/Record/Record.h"

namespace pathtext {

// What GetScriptByteType answers.
constexpr int16_t kSingleByte = 0, kLeadByte = -1, kTrailByte = 1;

// A character as it is measured and drawn: in the case that its style asks for, and in a font that has it.
struct Glyph {
    std::string bytes;
    TextStyle style;
};
Glyph GlyphOf(const CurveTextData& record, int32_t index);

// While it stands, the host measures for vertical lettering, or for any other, as the record says.
class WritingModeOf {
public:
    explicit WritingModeOf(const CurveTextData& record) : former(host->IsVerticalWriting()) {
        host->SetVerticalTextMode((record.curveFlags & kCurveVertical) != 0);
    }
    ~WritingModeOf() { host->SetVerticalTextMode(former); }
    WritingModeOf(const WritingModeOf&) = delete;

private:
    const uint8_t former;
};

double ScaleRatio(uint16_t numerator, uint16_t denominator);

// Sets the advance and the heights of the characters first to end - 1.
void MeasureCurveCharacters(CurveTextData& record, int32_t first, int32_t end);

// Only the heights, as they would be in a style.
void MeasureInStyle(CurveCharacter& character, const TextStyle& style, int32_t placement);

// The largest height or advance.
Fixed GetTextExtent(CurveText text);

} // namespace pathtext
