// The filter for CorelDRAW, Corel Exchange and WordPerfect drawings: libcdr and libwpg read them, and both
// draw on this painter.
#include "Platform/GraphicsFilters/Corel/PlainPainter.h"
#include "Platform/GraphicsFilters/Corel/Properties.h"
#include "Platform/GraphicsFilters/Corel/Records.h"
#include "Platform/GraphicsFilters/Pictures/Pictures.h"
#include "Platform/Windows/Kernel/CodePages.h"

#include <libcdr/libcdr.h>
#include <librevenge-stream/librevenge-stream.h>
#include <libwpg/libwpg.h>

namespace filters {
namespace {
std::unique_ptr<PictureSource> Decode(const std::string& type, FileBytes bytes) {
    if (type == "image/bmp") return ReadBmp(bytes);
    if (type == "image/png") return ReadPng(bytes);
    return type == "image/jpeg" ? ReadJpeg(bytes) : nullptr;
}

// Along a shape that is turned counter-clockwise, and down it.
std::pair<Point, Point> AxesOf(const Properties& shape) {
    const double turn = shape.Number("librevenge:rotate") * kTurn / 360;
    return {{std::cos(turn), -std::sin(turn)}, {std::sin(turn), std::cos(turn)}};
}

class Painter : public PlainPainter {
public:
    Painter(Session& session, bool isByLibcdr) : writer(session), isByLibcdr(isByLibcdr) {}

    void Finish(bool wasRead) {
        if (failure) std::rethrow_exception(failure);
        if (!wasRead || pageCount == 0) throw Failure{kFilterDamagedFile};
        writer.Finish();
    }

    void startPage(const List& page) override {
        Do([&] {
            const Point size = Properties(page).At("svg:width", "svg:height");
            writer.BeginPage(size.x, size.y);
            ++pageCount;
        });
    }
    void endPage() override {
        Do([&] { writer.EndPage(); });
    }

    // The libraries make layers of groups too.
    void startLayer(const List&) override { writer.PushGroup(); }
    void openGroup(const List&) override { writer.PushGroup(); }
    void endLayer() override { closeGroup(); }
    void closeGroup() override {
        Do([&] { writer.Pop(); });
    }

    void setStyle(const List& list) override {
        style = StyleOf(list, writer.session);
        fillOpacity = Properties(list).Number("draw:opacity", 1);
        penOpacity = Properties(list).Number("svg:stroke-opacity", 1);
        if (fillOpacity > 0 || !style.fill) return;
        if (isByLibcdr) { // which tells so of a transparency that changes across the object
            writer.session.NoteLoss("objects that fade out are opaque");
            fillOpacity = 1;
        } else {
            style.fill.reset();
        }
    }

    void drawRectangle(const List& list) override {
        const Properties shape(list);
        DrawAs(style, [&](const Style& own) {
            writer.DrawRoundRect(shape.Frame(), shape.At("svg:rx", "svg:ry"), own);
        });
    }
    void drawEllipse(const List& list) override {
        const Properties shape(list);
        const std::pair<Point, Point> axes = AxesOf(shape);
        DrawAs(style, [&](const Style& own) {
            writer.Draw(Ellipse{shape.At("svg:cx", "svg:cy"), axes.first * shape.Length("svg:rx"),
                                axes.second * shape.Length("svg:ry")},
                        own);
        });
    }
    void drawPolyline(const List& list) override {
        DrawAs({.pen = style.pen},
               [&](const Style& own) { writer.Draw(Path::Through(PointsOf(list), false), own); });
    }
    void drawPolygon(const List& list) override {
        DrawAs(style, [&](const Style& own) { writer.Draw(Path::Through(PointsOf(list), true), own); });
    }
    void drawPath(const List& list) override {
        const Path path = PathOf(list);
        const bool isArea = std::ranges::any_of(path.contours, &Contour::isClosed);
        DrawAs(isArea ? style : Style{.pen = style.pen}, [&](const Style& own) { writer.Draw(path, own); });
    }
    void drawGraphicObject(const List& list) override {
        Do([&] { DrawPicture(list); });
    }

    void startTextObject(const List& list) override {
        const Properties shape(list);
        const auto [along, down] = AxesOf(shape);
        text = {shape.At("svg:x", "svg:y"), {}, along, down * -1};
        textBox = shape.Frame();
        paragraphCount = 0;
    }
    void openParagraph(const List& list) override {
        const std::string alignment = Properties(list).Word("fo:text-align");
        if (paragraphCount++ > 0)
            insertLineBreak();
        else
            text.horizontal = alignment == "center"                        ? Text::kCentre
                              : alignment == "end" || alignment == "right" ? Text::kRight
                                                                           : Text::kLeft;
    }
    void openSpan(const List& list) override {
        constexpr double kUsualSize = 12;
        const Properties span(list);
        const std::string font = span.Has("style:font-name") ? span.Word("style:font-name") : "Arial";
        const auto [face, isSubstitute, isNamesake] =
            writer.faces.Choose(font, {false, false, span.Word("fo:font-weight") == "bold",
                                       span.Word("fo:font-style") == "italic"});
        if (isSubstitute) writer.session.NoteReplacedFont(font, face.family);
        text.spans.push_back({u"", face, span.Has("fo:font-size") ? span.Length("fo:font-size") : kUsualSize,
                              span.Colour("fo:color")});
        text.spans.back().isUnderlined = span.Has("style:text-underline-type");
    }
    void insertText(const librevenge::RVNGString& characters) override {
        if (text.spans.empty()) openSpan({});
        for (const char16_t character : FromUTF8(characters.cstr()))
            text.spans.back().characters += character == '\r' || character == '\t'
                                                ? std::u16string(1, character)
                                                : PlainCharacters(character);
    }
    void insertTab() override { insertText("\t"); }
    void insertSpace() override { insertText(" "); }
    void insertLineBreak() override { insertText("\r"); }
    void endTextObject() override {
        Do([&] { DrawText(); });
    }

private:
    // The libraries take any exception for a fault of the file, so a failure waits for the end.
    template <class Work> void Do(Work work) {
        if (failure) return;
        try {
            writer.session.Progress(0);
            work();
        } catch (...) {
            failure = std::current_exception();
        }
    }

    // The host has one opacity for a shape, so a fill and a line that differ are two.
    template <class Draw> void DrawAs(const Style& wanted, Draw draw) {
        const auto fade = [&](double opacity, const Style& own) {
            if (opacity >= 1) return draw(own);
            writer.PushGroup({opacity});
            draw(own);
            writer.Pop();
        };
        Do([&] {
            if (!wanted.fill && !wanted.pen) return;
            if (!wanted.fill || !wanted.pen || fillOpacity == penOpacity)
                return fade(wanted.fill ? fillOpacity : penOpacity, wanted);
            fade(fillOpacity, {.fill = wanted.fill, .fillsAllItWindsRound = wanted.fillsAllItWindsRound});
            fade(penOpacity, {.pen = wanted.pen});
        });
    }

    static std::vector<Point> PointsOf(const Properties& shape) {
        std::vector<Point> points;
        for (const Properties& point : shape.Children("svg:points"))
            points.push_back(point.At("svg:x", "svg:y"));
        return points;
    }

    void DrawPicture(const Properties& shape) {
        if (isByLibcdr) writer.session.NoteLoss("pictures aren't cut by the shape that they lie in");
        const librevenge::RVNGBinaryData data(shape.Word("office:binary-data").c_str());
        try {
            const auto source =
                Decode(shape.Word("librevenge:mime-type"), {data.getDataBuffer(), data.size()});
            if (!source) throw ImagingError{kImagingWrongFormat};
            const Box frame = shape.Frame();
            const auto mirror = [&](const char* name) { return shape.Word(name) == "true" ? -1 : 1; };
            const Point across = AxesOf(shape).first * (frame.Width() * mirror("draw:mirror-horizontal"));
            const Point down = AxesOf(shape).second * (frame.Height() * mirror("draw:mirror-vertical"));
            Raster raster = RasterOf(*source);
            raster.corner =
                Point{frame.left + frame.right, frame.top + frame.bottom} * 0.5 - (across + down) * 0.5;
            raster.rowEnd = raster.corner + across;
            raster.columnEnd = raster.corner + down;
            writer.Draw(raster);
        } catch (const ImagingError&) {
            writer.session.NoteLoss("embedded files are left out");
        }
    }

    // libcdr doesn't tell that a text is turned. But no column of upright words is so narrow.
    bool RunsUpwards(double width) const {
        constexpr double kNarrow = 3; // sizes
        if (!isByLibcdr || paragraphCount > 1 || text.spans.empty()) return false;
        const double size = std::ranges::max(text.spans, {}, &TextSpan::size).size;
        return textBox.Height() > textBox.Width() && width > textBox.Width() &&
               textBox.Width() < kNarrow * size;
    }

    // A text without a box stands on its point. One with a box is broken into lines when it is clearly wider.
    void DrawText() {
        constexpr double kClearlyWider = 1.3;
        const double width = writer.WidthOf(text);
        if (textBox.Width() > 0 && textBox.Height() > 0) {
            double length = textBox.Width(), height = textBox.Height();
            if (RunsUpwards(width)) {
                text.along = {0, -1};
                text.up = {-1, 0};
                std::swap(length, height);
                for (TextSpan& span : text.spans) span.expansion = std::min(length / width, 1.0);
            }
            const Point centre{(textBox.left + textBox.right) / 2, (textBox.top + textBox.bottom) / 2};
            text.vertical = Text::kTop;
            text.origin = centre + text.up * (height / 2) +
                          text.along * (length / 2 * (text.horizontal - Text::kCentre));
            if (text.along.y == 0 && width > kClearlyWider * length * std::max(paragraphCount, 1))
                text.frame = textBox;
        }
        if (!(width > 0)) return;
        if (isByLibcdr)
            writer.session.NoteLoss("texts at other angles are upright, and letters lack their outlines");
        writer.Draw(text);
    }

    Writer writer;
    const bool isByLibcdr; // which doesn't hand on all of a drawing
    Style style;
    double fillOpacity = 1, penOpacity = 1;
    Text text;
    Box textBox;
    int paragraphCount = 0, pageCount = 0;
    std::exception_ptr failure;
};
} // namespace

void ReadDrawing(Session& session) {
    if (session.Bytes().size() > UINT32_MAX) throw Failure{kFilterNoMemory};
    std::span<const uint8_t> bytes = session.Bytes();
    std::vector<uint8_t> whole;
    if (session.Text().starts_with("\xFFWPC")) {
        if (IsCutShort(bytes)) session.NoteLoss(kCutShort);
        bytes = whole = WithWholeCurves(bytes);
    }
    librevenge::RVNGStringStream file(bytes.data(), unsigned(bytes.size()));
    const bool isWpg = libwpg::WPGraphics::isSupported(&file);
    Painter painter(session, !isWpg);
    if (isWpg)
        painter.Finish(libwpg::WPGraphics::parse(&file, &painter));
    else if (libcdr::CDRDocument::isSupported(&file))
        painter.Finish(libcdr::CDRDocument::parse(&file, &painter));
    else if (libcdr::CMXDocument::isSupported(&file)) {
        if (HasExchangeTexts(bytes)) session.NoteLoss("the texts of Corel Exchange files are left out");
        painter.Finish(libcdr::CMXDocument::parse(&file, &painter));
    } else
        throw Failure{kFilterDamagedFile};
}

} // namespace filters
