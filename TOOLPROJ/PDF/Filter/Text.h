// Runs of text as the operators of a page. Those of one object stay in one text object, and as far as their
// places allow in one string.
#pragma once

#include "TOOLPROJ/PDF/Filter/Graphics.h"
#include "TOOLPROJ/PDF/Fonts/TrueType.h"

struct RunFont {
    NameId resourceId;
    UsedChars& usedChars;
    double spaceWidth;   // as a part of the size
    int32_t missingFace; // the styles of the text that the font itself lacks
};

class PageText {
public:
    PageText(CPdfContentStream& contents, PageGraphics& graphics) : contents(contents), graphics(graphics) {}

    // In the fill colour; framed text has a line in the stroke colour.
    void DrawText(std::string_view text, const TextState& run, const LineState& line, const RunFont& font,
                  bool isFramed);

    bool newObjectPending = false; // the next run begins a text object of its own

private:
    // Nothing is known of it when a text object begins.
    struct State {
        std::optional<std::array<double, 6>> textMatrix;
        std::optional<double> charSpacing, wordSpacing, leading, horizScale, renderMode;
        NameId currentFontId = 0;
        double fontSize = 0;
    };
    struct Position {
        double runEndX = 0, runY = 0, lineStartX = 0, lineStartY = 0;
    };

    void BeginText();
    void SetTextMatrix(const std::array<double, 6>& matrix);
    void SetFont(NameId id, double size);
    void SetSpacing(const TextState& run);
    void SetRenderMode(int32_t mode) { SetCachedValue(contents, op::kRenderMode, state.renderMode, mode); }

    void PositionText(double x, double y, const TextState& run, const RunFont& font);
    void MoveText(double dx, double dy);
    void AddKerning(double dx);
    void ShowRun(std::string_view text, const RunFont& font);
    void ShowString(std::string_view text);

    CPdfContentStream& contents;
    PageGraphics& graphics;
    State state;
    Position position;
    double stretch = 1; // of the present run, which widens its spacing and kerning too
};
