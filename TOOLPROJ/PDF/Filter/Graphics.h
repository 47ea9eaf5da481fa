// Paths, colours and pens as the operators of a page. What wouldn't change anything is left out.
#pragma once

#include "Core/API/ObjectGeometry.h"
#include "TOOLPROJ/PDF/Objects/Streams.h"
#include "TOOLPROJ/kits/exportfilter/Records.h"

#include <optional>

class PageGraphics {
public:
    struct Color {
        int16_t kind; // kPackedRgb ...
        uint32_t value;
        bool operator==(const Color&) const = default;
    };

    explicit PageGraphics(CPdfContentStream& contents) : contents(contents) {}

    void SaveState() { contents.AppendOperation(op::kSave); }
    void RestoreState() { contents.AppendOperation(op::kRestore); }
    void WriteConcatMatrix(const std::array<double, 6>& matrix) {
        contents.AppendOperation(op::kConcat, matrix);
    }

    void SetColor(Color color, bool forStroke);
    void SetLineState(const LineState* line);
    Color FillColor() const { return state.fillColor.value_or(kBlack); }

    void MoveTo(PathPoint point);
    bool LineTo(PathPoint point);
    bool CurveTo(PathPoint control1, PathPoint control2, PathPoint end);
    void PaintPath(int32_t mode);

    void BeginClip();
    void ClipPath(bool evenOdd);
    void EndClip();

private:
    static constexpr Color kBlack{kPackedGray, 0};

    // What a page begins with; nothing where it isn't known.
    struct State {
        std::optional<Color> strokeColor = kBlack, fillColor = kBlack;
        std::optional<double> lineWidth = 1, lineJoin = 0, lineCap = 0, miterLimit = 10, flatness = 0;
    };
    void InvalidateGraphicsState() { state = {{}, {}, {}, {}, {}, {}, {}}; }

    CPdfContentStream& contents;
    State state;
    int32_t clipDepth = 0;

    bool hasPath = false;
    PathPoint currentPoint{}, partStart{};
    PathPoint lastStep{}; // of the latest straight segment
};

// Appends the operator unless the value is in force already.
void SetCachedValue(CPdfContentStream& contents, const Operator& what, std::optional<double>& cache,
                    double value);
