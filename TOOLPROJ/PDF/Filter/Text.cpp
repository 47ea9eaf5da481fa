#include "TOOLPROJ/PDF/Filter/Text.h"

#include "Core/API/TextRecords.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {
constexpr double kNoDistance = 0.001;
constexpr double kLeastSize = 0.001; // in points; readers show nothing of size 0
constexpr int32_t kFillText = 0, kFillAndStrokeText = 2;

// How much thicker and more slanted letters become whose font has no such style, as on the screen.
constexpr double kThickness = 1.0 / 24, kSlant = 0.2;

LineState LineOfBoldLetters(const TextState& run) {
    constexpr int32_t kRoundJoin = 1;
    return {std::hypot(run.matrix[2], run.matrix[3]) * run.size * kThickness, kRoundJoin};
}
} // namespace

void PageText::DrawText(std::string_view text, const TextState& run, const LineState& line,
                        const RunFont& font, bool isFramed) {
    constexpr PageGraphics::Color kShadow{kPackedGray, 160}, kWhite{kPackedGray, 255};
    const PageGraphics::Color color = graphics.FillColor();
    const bool isOutlined = run.style & kFaceOutline, hasShadow = run.style & kFaceShadow;
    const bool hasLine = isOutlined || isFramed;
    const bool isThickened = font.missingFace & kFaceBold && !hasLine;
    const double slant = font.missingFace & kFaceItalic ? kSlant : 0;
    const auto show = [&](double offset) {
        SetSpacing(run);
        const double x = run.x + offset, y = run.y + offset;
        PositionText(x + slant * y, y, run, font); // the base line stays where it is
        ShowRun(text, font);
    };
    BeginText();
    const LineState ownLine = isThickened ? LineOfBoldLetters(run) : line;
    graphics.SetLineState(&ownLine);
    const auto [a, b, c, d, e, f] = std::to_array(run.matrix);
    SetTextMatrix({a, b, c + slant * a, d + slant * b, e, f});
    SetFont(font.resourceId, run.size);
    if (hasShadow) {
        SetRenderMode(isThickened ? kFillAndStrokeText : kFillText);
        graphics.SetColor(kShadow, false);
        if (isThickened) graphics.SetColor(kShadow, true);
        show(std::max(run.size / 25, 1.0));
    }
    SetRenderMode(hasLine || isThickened ? kFillAndStrokeText : kFillText);
    graphics.SetColor(isOutlined ? kWhite : color, false);
    if (isOutlined || isThickened) graphics.SetColor(color, true);
    show(0);
    contents.AppendOperation(op::kEndText);
}

void PageText::BeginText() {
    if (!std::exchange(newObjectPending, false) && contents.LastOperatorIs(op::kEndText)) {
        contents.RemoveLastOperation();
        return;
    }
    state = {};
    contents.AppendOperation(op::kBeginText);
}

void PageText::SetTextMatrix(const std::array<double, 6>& matrix) {
    if (state.textMatrix == matrix) return;
    state.textMatrix = matrix;
    position = {};
    contents.AppendOperation(op::kTextMatrix, matrix);
}

void PageText::SetFont(NameId id, double size) {
    size = std::max(size, kLeastSize);
    if (id == state.currentFontId && size == state.fontSize) return;
    state.currentFontId = id;
    state.fontSize = size;
    contents.AppendOperation(op::kFont, {double(id), size});
}

void PageText::SetSpacing(const TextState& run) {
    stretch = run.horizScale / 100;
    const auto spacing = [&](double value) { return std::abs(value) < 0.005 ? 0 : value / stretch; };
    SetCachedValue(contents, op::kCharSpacing, state.charSpacing, spacing(run.charSpacing));
    SetCachedValue(contents, op::kWordSpacing, state.wordSpacing, spacing(run.wordSpacing));
    SetCachedValue(contents, op::kLeading, state.leading, run.leading);
    SetCachedValue(contents, op::kHorizScale, state.horizScale, run.horizScale);
}

void PageText::PositionText(double x, double y, const TextState& run, const RunFont& font) {
    const double gap = x - std::exchange(position.runEndX, x + run.width);
    if (y != position.runY) {
        MoveText(x - position.lineStartX, position.lineStartY - y);
        position.lineStartX = x;
        position.lineStartY = position.runY = y;
        return;
    }
    if (std::abs(gap) < kNoDistance) return;
    const double space = font.spaceWidth * state.fontSize * stretch;
    const double step = space + run.charSpacing + run.wordSpacing;
    if (gap > 0 && step > 0) {
        constexpr double kTolerance = 0.7;
        const double count = std::floor(gap / step + 0.5);
        if (count < 3 && std::abs(gap - count * step) < kTolerance) {
            if (count > 0) ShowRun(std::string(size_t(count), ' '), font);
            AddKerning(gap - count * step);
            return;
        }
    }
    if (gap > 2 * space)
        contents.AppendOperation(op::kMoveText, {x - std::exchange(position.lineStartX, x), 0});
    else
        AddKerning(gap);
}

void PageText::MoveText(double dx, double dy) {
    constexpr double kMostLines = 3;
    const double leading = state.leading.value_or(0);
    double lines = leading != 0 ? std::floor(kNoDistance - dy / leading) : 0;
    if (lines < 1 || lines > kMostLines) lines = 0;
    const double rest = dy + lines * leading;
    if (lines == 0 || std::abs(dx) > kNoDistance || std::abs(rest) > kNoDistance)
        contents.AppendOperation(op::kMoveText, {dx, rest});
    for (int i = 0; i < int(lines); ++i) contents.AppendOperation(op::kNextLine);
}

// In whole thousandths of the size. What is left over waits for the next gap.
void PageText::AddKerning(double dx) {
    const double unit = state.fontSize * stretch / 1000;
    const auto units = int64_t(dx / unit);
    position.runEndX -= dx - double(units) * unit;
    if (units == 0) return;
    if (contents.LastOperatorIs(op::kShow)) {
        CPdfOperation& show = *contents.LastOperation();
        auto array = std::make_unique<CPdfArray>();
        array->Append(std::move(show.object));
        show = {&op::kShowKerned, {}, std::move(array)};
    } else if (!contents.LastOperatorIs(op::kShowKerned)) {
        contents.AppendOperation(op::kShowKerned, {}, std::make_unique<CPdfArray>());
    }
    static_cast<CPdfArray&>(*contents.LastOperation()->object).AppendInteger(-units);
}

void PageText::ShowRun(std::string_view text, const RunFont& font) {
    for (const char code : text) font.usedChars.set(uint8_t(code));
    ShowString(text);
}

void PageText::ShowString(std::string_view text) {
    CPdfOperation* const last = contents.LastOperation();
    if (last && (last->Is(op::kShow) || last->Is(op::kShowOnNextLine))) {
        static_cast<CPdfString&>(*last->object).AppendText(text);
    } else if (last && last->Is(op::kShowKerned)) {
        auto& array = static_cast<CPdfArray&>(*last->object);
        CPdfString* const end = array.GetTypedItem<CPdfString>(array.GetCount() - 1);
        end ? end->AppendText(text) : array.AppendString(text);
    } else if (last && last->Is(op::kNextLine)) {
        *last = {&op::kShowOnNextLine, {}, std::make_unique<CPdfString>(text)};
    } else {
        contents.AppendOperation(op::kShow, {}, std::make_unique<CPdfString>(text));
    }
}
