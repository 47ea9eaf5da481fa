#include "Platform/GraphicsFilters/Support/Writing/Collector.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/Kernel/Paths.h"

namespace filters::writing {

bool Collector::Open(const char* path, const OutputBinding& binding) {
    makeDevice = reinterpret_cast<DeviceProcedure*>(binding.filterEntry);
    FILE* const file = makeDevice ? std::fopen(NativePath(path).c_str(), "wb") : nullptr;
    if (file) output.emplace(file);
    return file;
}

void Collector::BeginBody() {
    if (!output) return;
    device.reset(makeDevice(*output, sheet));
    device->Begin();
}

void Collector::EndPicture() {
    if (!device) return;
    EndClip();
    EndLayer();
    device->End();
    device.reset();
}

bool Collector::Close() {
    device.reset();
    return output && output->Close();
}

void Collector::BeginLayer(int number, const std::string& name) {
    EndLayer();
    isInLayer = device != nullptr;
    if (isInLayer) device->BeginLayer(number, name);
}

void Collector::EndLayer() {
    DrawWaiting();
    if (std::exchange(isInLayer, false)) device->EndLayer();
}

void Collector::BeginClip() {
    EndClip();
    clipShapes.emplace();
}

void Collector::SetClip() {
    if (!clipShapes || !device) return;
    deviceClips = device->BeginClip(*clipShapes);
    if (!deviceClips) cutter.emplace(*clipShapes);
    clipShapes.reset();
}

void Collector::EndClip() {
    DrawWaiting();
    DrawCut();
    if (std::exchange(deviceClips, false)) device->EndClip();
    cutter.reset();
}

void Collector::AddLine(Contour contour) {
    if (contour.points.size() < 4) return;
    if (canGoOn && figure.End() == contour.points.front()) {
        std::vector<Point>& points = figure.contours.back().points;
        points.insert(points.end(), contour.points.begin() + 1, contour.points.end());
    } else {
        figure.contours.push_back(std::move(contour));
    }
    canGoOn = figureDepth > 0;
    if (figureDepth == 0) Finish(std::exchange(figure, {}), true);
}

void Collector::AddArea(Path path) {
    std::erase_if(path.contours, [](const Contour& contour) { return contour.points.size() < 4; });
    if (figureDepth == 0) return Finish(std::move(path), false);
    figure.contours.insert(figure.contours.end(), path.contours.begin(), path.contours.end());
    EndRegion();
}

void Collector::EndFigure() {
    EndRegion();
    if (figureDepth > 0 && --figureDepth == 0) Finish(std::exchange(figure, {}), figureIsLine);
}

void Collector::Finish(Path path, bool isLine) {
    if (path.contours.empty() || !device) return;
    for (Contour& contour : path.contours) {
        Point &start = contour.points.front(), &end = contour.points.back();
        contour.isClosed = (end - start).Length() < kSamePlace;
        if (contour.isClosed) end = start;
    }
    if (clipShapes) return clipShapes->push_back(std::move(path));
    if (isLine && waiting && waiting->path == path) {
        waiting->pen = line;
        return DrawWaiting();
    }
    DrawWaiting();
    Shape shape{std::move(path), {}, {}};
    if (isLine || hasEdge) shape.pen = isLine ? line : edge;
    if (!isLine && hasInterior) shape.fill = interior;
    if (shape.pen)
        Draw(std::move(shape));
    else if (shape.fill)
        waiting = std::move(shape);
}

void Collector::DrawWaiting() {
    if (std::optional<Shape> shape = std::exchange(waiting, {})) Draw(std::move(*shape));
}

void Collector::Draw(Shape shape) {
    if (!cutter) return device->DrawShape(shape);
    const Shape outline{shape.pen ? cutter->CutLine(shape.path) : Path(), {}, shape.pen};
    if (shape.fill) areas.push_back({std::move(shape.path), shape.fill, {}});
    if (outline.path.contours.empty()) return;
    DrawCut();
    device->DrawShape(outline);
}

void Collector::DrawCut() {
    if (!areas.empty() && device->HasSmoothEdges())
        cutter->CutAreas(areas);
    else
        for (Shape& area : areas) area.path = cutter->CutArea(area.path);
    for (const Shape& area : std::exchange(areas, {}))
        if (!area.path.contours.empty()) device->DrawShape(area);
}

// "ArialCE,Bold" is the bold Arial with another character set.
void Collector::SetFont(const std::string& name) {
    if (name == fontName) return;
    const auto keyOf = [](std::string text) {
        std::erase_if(text, [](char c) { return c == ' ' || c == '-' || c == ','; });
        return text;
    };
    text.font = fontName = name;
    font = nullptr;
    const std::string key = keyOf(name);
    for (const gdi::NamedFont& named : gdi::NamedFonts()) {
        const std::string own = keyOf(named.name);
        if (named.charSet == ANSI_CHARSET || !key.starts_with(own)) continue;
        const std::string style = key.substr(own.size());
        if (style != "" && style != "Bold" && style != "Italic" && style != "BoldItalic") continue;
        text.font = named.face + (style.empty() ? "" : "," + style);
        font = &named;
    }
}

void Collector::Draw(Text drawn) {
    std::vector<Shape> shapes = drawn.AsShapes();
    std::optional<std::string> characters = device->Encode(drawn.letters);
    const auto isWhole = [&](const Shape& shape) { return !cutter || cutter->Holds(shape.path); };
    if (characters && std::ranges::all_of(shapes, isWhole)) {
        drawn.characters = std::move(*characters);
        DrawCut();
        return device->DrawText(drawn);
    }
    for (Shape& shape : shapes) Draw(std::move(shape));
}

// Shadows and lines under the letters are drawn here, for all formats.
void Collector::AddText(Point start, const char* characters) {
    DrawWaiting();
    text.start = start;
    text.letters = font ? gdi::Decode(characters, *font) : ToUnicode(characters);
    std::ranges::replace_if(
        text.letters, [](char16_t c) { return c < ' '; }, ' ');
    text.spacing = spacingByHeight * text.size * kCharacterHeightFactor;
    if (!device || text.letters.empty() || !(text.size > 0)) return;
    if (hasShadow) {
        constexpr int kGrey = 160;
        Text shadow = text;
        shadow.start = start + (text.base - text.up) * std::max(1.0, text.size / 25);
        shadow.colour = Colour::OfRgb(kGrey, kGrey, kGrey);
        shadow.isOutlined = false;
        Draw(shadow);
    }
    Draw(text);
    if (isUnderlined) Draw(text.Underline());
}

void Collector::AddPicture() {
    DrawWaiting();
    const Picture whole = std::exchange(picture, {});
    const bool isWhole = whole.pixels.size() == size_t(whole.width) * size_t(whole.height) * 3;
    if (!device || !isWhole || !(whole.box.Width() > 0 && whole.box.Height() > 0)) return;
    if (!cutter) return device->DrawPicture(whole);
    DrawCut();
    for (const Picture& piece : cutter->CutPicture(whole)) device->DrawPicture(piece);
}

} // namespace filters::writing
