// Pages, layers, groups, clips, text and pictures.
#include "Platform/GraphicsFilters/Support/Writer.h"

#include "Platform/GraphicsFilters/Support/Lettering.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Kernel/CodePages.h"

namespace filters {

Writer::Writer(Session& session) : session(session) {
    Emit(kBeginMetafile);
}

void Writer::Finish() {
    Emit(kEndMetafile);
}

RecordBuilder Writer::RecordOf(int32_t code, const std::vector<Point>& points) const {
    RecordBuilder record(code);
    for (const Point point : points) Put(record, point);
    return record;
}

RecordBuilder Writer::GdpOf(int32_t identifier, const std::vector<Point>& points) const {
    RecordBuilder record(kGdp);
    record.Int32(identifier).Int32(int64_t(points.size()));
    for (const Point point : points) Put(record, point);
    record.Int32(0);
    return record;
}

void Writer::CheckPageCount(int32_t count) {
    constexpr int32_t kMostPages = 32'000; // each has a layer at least
    if (count > kMostPages) throw Failure{kFilterNoMemory, "The file has more than 32,000 pages."};
}

// The stream's unit is the point, and its y axis runs upwards.
void Writer::BeginPage(double width, double height, std::string_view name) {
    constexpr double kLargest = 32767, kMillimetresInPoint = 25.4 / 72;
    if (!(width > 0 && height > 0)) throw Failure{kFilterDamagedFile};
    CheckPageCount(++pageCount);
    // The pages of a presentation often share a few bytes, and each has a transparent picture as large as
    // itself.
    constexpr int32_t kMostPagesWithMore = 50;
    constexpr double kMoreForPage = 2e8;
    if (pageCount <= kMostPagesWithMore) session.Spend(-kMoreForPage);
    if (std::max(width, height) > kLargest) session.NoteLoss("the page is larger than a document can be");
    const double widthBefore = std::exchange(pageWidth, std::min(width, kLargest));
    const double heightBefore = std::exchange(pageHeight, std::min(height, kLargest));
    constexpr double kSame = 1;
    if (pageCount > 1 &&
        std::max(std::abs(pageWidth - widthBefore), std::abs(pageHeight - heightBefore)) > kSame)
        session.NoteLoss("all pages have one size");
    attributes.clear();
    pageLayers = PageLayers({pageWidth, pageHeight});
    session.Emit(RecordBuilder(kBeginPicture).Counted(name).Put('\0'));
    session.Emit(RecordOf(kVdcExtent, {{0, pageHeight}, {pageWidth, 0}}));
    session.Emit(RecordBuilder(kViewportSpecMode).Int16(kViewportMetric).At(24).Double(kMillimetresInPoint));
    session.Emit(RecordBuilder(kTextHeightMode).Int16(kHeightIsSize));
    Emit(kBeginPictureBody);
}

void Writer::EndPage() {
    while (!brackets.empty()) Pop();
    LeaveLayer();
    openLayers.clear();
    Emit(kEndPicture);
}

void Writer::BeginLayer(std::string name, bool isVisible) {
    openLayers.push_back({std::move(name), isVisible && (openLayers.empty() || openLayers.back().isVisible)});
}

void Writer::EndLayer() {
    if (!openLayers.empty()) openLayers.pop_back();
}

void Writer::LeaveLayer() {
    if (std::exchange(enteredLayer, 0)) Emit(kLayerEnd);
}

// A group lies on one layer, so those that are open go on as others there.
void Writer::EnterLayer(const Extent& extent) {
    constexpr int kHidden = 0;
    if (openLayers.empty() && pageLayers.StaysPlain()) return;
    const Layer wanted = openLayers.empty() ? Layer() : openLayers.back();
    const int32_t number = pageLayers.LayerFor(wanted, extent);
    if (number == enteredLayer) return;
    for (size_t inner = brackets.size(); inner-- > 0;) CloseBracket(brackets[inner]);
    LeaveLayer();
    session.Emit(RecordBuilder(kLayerBegin).Int32(number).At(24).Name(wanted.name));
    if (!wanted.isVisible) session.Emit(RecordBuilder(kCollectedObjects).At(20).Int16(kHidden));
    enteredLayer = number;
}

void Writer::PushClip(Path path) {
    std::erase_if(path.contours, [](const Contour& contour) { return contour.points.size() < 4; });
    for (Contour& contour : path.contours) contour.Close();
    Box bounds = path.Bounds();
    const bool isRectangle = path.contours.size() == 1 && path.contours[0].IsUprightRectangle();
    const auto around = std::ranges::find(brackets.rbegin(), brackets.rend(), true, &Bracket::isRectangle);
    if (isRectangle && around != brackets.rend()) // two of them are one
        path = Path::Of(bounds = bounds.Within(around->bounds));
    brackets.push_back({std::move(path), bounds, isRectangle});
}

// A region clips each object that is finished while it is on: here that is the group alone.
void Writer::CloseBracket(Bracket& bracket) {
    constexpr int32_t kRegion = 1;
    if (!std::exchange(bracket.isOpen, false)) return;
    if (!bracket.clip) return Emit(kEndGroup);
    session.Emit(RecordBuilder(kBeginProtectionRegion).Int32(kRegion));
    EmitRegions(*bracket.clip);
    Emit(kEndProtectionRegion);
    session.Emit(RecordBuilder(kProtectionRegionIndicator).Int32(kRegion).Int32(kRegionClips));
    Emit(kEndGroup);
    session.Emit(RecordBuilder(kProtectionRegionIndicator).Int32(kRegion).Int32(kRegionOff));
}

void Writer::Pop() {
    if (brackets.empty()) return;
    CloseBracket(brackets.back());
    brackets.pop_back();
}

Box Writer::VisibleArea() const {
    Box area{0, 0, pageWidth, pageHeight};
    for (const Bracket& bracket : brackets)
        if (bracket.clip) area = area.Within(bracket.bounds);
    return area;
}

bool Writer::Bracket::Spares(const Box& shape) const {
    constexpr double kUnseen = 0.05; // points
    return isRectangle && bounds.Widened(kUnseen).Holds(shape);
}

bool Writer::IsCut(const Box& bounds) const {
    return std::ranges::any_of(
        brackets, [&](const Bracket& bracket) { return bracket.clip && !bracket.Spares(bounds); });
}

bool Writer::Admit(const Extent& extent, const Style& style) {
    const Box bounds = extent.bounds.Widened(style.pen ? style.pen->width / 2 : 0);
    const auto hides = [&](const Bracket& bracket) {
        return bracket.clip && bracket.bounds.Within(bounds).IsEmpty();
    };
    if (bounds.IsEmpty() || std::ranges::any_of(brackets, hides)) return false;
    constexpr int32_t kMostObjects = 1'000'000;
    if (++objectCount > kMostObjects)
        throw Failure{kFilterNoMemory, "The file has more than a million objects."};
    const Extent inked{bounds, extent.isThin, extent.outline};
    SpendFor(inked, style);
    EnterLayer(inked);
    // Many programs put a rectangle around each clip. It takes nothing from what that leaves, and some
    // formats that a drawing is written to keep only the outermost clip.
    Box left = bounds;
    for (size_t i = brackets.size(); i-- > 0;) {
        Bracket& bracket = brackets[i];
        bracket.isSpared = bracket.Spares(left);
        if (bracket.clip && !bracket.isSpared) left = left.Within(bracket.bounds);
    }
    for (size_t i = 0; i < brackets.size(); ++i) {
        Bracket& bracket = brackets[i];
        if (bracket.isOpen || bracket.isSpared) continue;
        for (size_t inner = brackets.size() - 1; inner > i; --inner) CloseBracket(brackets[inner]);
        if (const Transparency& own = bracket.transparency; !own.IsNone())
            session.Emit(RecordBuilder(kObjectTransparency)
                             .Int16(int(std::lround(std::clamp(own.opacity, 0.0, 1.0) * 255)))
                             .Int16(int(own.blend)));
        session.Emit(RecordBuilder(kBeginGroup).At(72));
        bracket.isOpen = true;
        if (bracket.clip) session.Spend(kTimesForClip * WorkForOutline(*bracket.clip, false));
    }
    return true;
}

double Writer::WidthOf(const Text& text) {
    double width = 0;
    for (const TextSpan& span : text.spans)
        width += span.size * (faces.Measure(span.face, span.characters) * span.expansion +
                              span.spacing * double(span.characters.size()));
    return width;
}

// A part goes on as long as its font has the letters of its face.
std::vector<TextSpan> Writer::SplitByFont(const TextSpan& span) {
    std::vector<TextSpan> parts;
    for (const char16_t character : span.characters) {
        const Face& face = character < 0x80 ? span.face : faces.FaceWith(character, span.face);
        const bool goesOn = !parts.empty() && parts.back().font && parts.back().face == face &&
                            !gdi::EncodeLetter(character, parts.back().font->charSet).empty();
        const gdi::NamedFont* const font = goesOn ? parts.back().font : faces.FontFor(character, face);
        if (!goesOn) {
            parts.push_back(span);
            parts.back().characters.clear();
            parts.back().face = face;
            parts.back().font = font;
        }
        parts.back().characters += character;
    }
    return parts;
}

void Writer::Draw(Text text) {
    std::vector<TextSpan> spans;
    for (const TextSpan& span : text.spans) std::ranges::move(SplitByFont(span), std::back_inserter(spans));
    text.spans = std::move(spans);
    if (std::ranges::all_of(text.spans, [](const TextSpan& span) { return span.font; }))
        return DrawText(text);
    session.NoteLoss("some characters are shapes");
    const Lettering parts = TakeApart(text, faces);
    for (const Text& part : parts.texts) DrawText(part);
    for (const auto& [outline, colour] : parts.shapes) Draw(outline, {Paint{colour}, {}, true});
}

void Writer::DrawText(const Text& text) {
    const double width = WidthOf(text);
    double size = 0;
    size_t lines = 1;
    for (const TextSpan& span : text.spans) {
        size = std::max(size, span.size);
        lines += size_t(std::ranges::count(span.characters, u'\r'));
    }
    const Point along = text.along * (width / text.along.Length()), up = text.up * (size / text.up.Length());
    const Point start = text.origin - along * (text.horizontal == Text::kLeft     ? 0
                                               : text.horizontal == Text::kCentre ? 0.5
                                                                                  : 1);
    Box bounds;
    for (const Point end : {start, start + along})
        for (const double height : {0.8, (text.vertical == Text::kBase ? 1 : 0) - 1.2 * double(lines)})
            bounds.Include(end + up * height);
    constexpr double kSmallLetters = 12;
    if (text.spans.empty() || !Admit({text.frame.value_or(bounds), size <= kSmallLetters})) return;
    session.Spend(WorkForLetters(text));

    RecordBuilder orientation(kCharacterOrientation);
    Set(PutVector(PutVector(orientation, text.up), text.along));
    Set(RecordBuilder(kTextAlignment).Int16(text.horizontal).Int16(text.vertical).At(40));
    Set(RecordBuilder(kEdgeVisibility).Int16(0)); // or some importers outline the characters
    if (text.frame) {
        Set(RecordBuilder(kJustification)
                .Int16(text.horizontal == Text::kRight    ? 1
                       : text.horizontal == Text::kCentre ? 2
                                                          : 0));
        Emit(kBeginTextBlock);
        session.Emit(RecordOf(
            kRectangle, {{text.frame->left, text.frame->top}, {text.frame->right, text.frame->bottom}}));
        Emit(kEndTextBlock);
    }
    for (const TextSpan& span : text.spans) {
        SetSpan(span);
        RecordBuilder record = &span != &text.spans.front() ? RecordBuilder(kAppendText)
                               : text.frame                 ? RecordBuilder(kTextBlockText)
                                                            : RecordOf(kText, {text.origin});
        session.Emit(record.Int16(&span == &text.spans.back())
                         .Int16(0)
                         .Counted(FromUnicode(span.characters, gdi::CodePageOf(span.font->charSet))));
    }
}

void Writer::EmitMask(const RasterMask& mask) const {
    if (std::ranges::all_of(mask.levels, [](int level) { return level == 255; })) return;
    const size_t rowBytes = size_t(ComputeRowBytes32(mask.columns, 8)), columns = size_t(mask.columns);
    std::vector<uint8_t> rows(rowBytes * size_t(mask.rows));
    for (size_t row = 0; row < size_t(mask.rows); ++row)
        std::copy_n(&mask.levels[row * columns], columns, &rows[row * rowBytes]);
    session.Emit(
        RecordBuilder(kRasterMask).At(20).Int32(mask.columns).Int32(mask.rows).Int32(-8).Put(rows.data()));
}

void Writer::Draw(const Raster& raster) {
    constexpr int32_t kBandRows = 128; // as high as the host's tiles
    const std::vector<Point> corners{raster.corner, raster.rowEnd + raster.columnEnd - raster.corner,
                                     raster.rowEnd};
    Box bounds;
    for (const Point corner : {corners[0], corners[1], corners[2], raster.columnEnd}) bounds.Include(corner);
    if (!Admit(bounds)) return;
    constexpr double kForPicture = 40'000, kMostBytesKept = 4; // beside what any object takes; for a pixel
    const double pixels = double(raster.columns) * raster.rows, masked = double(raster.mask.levels.size());
    session.Spend(kForPicture + pixels * raster.depth / 8 + masked);
    session.HandOver(pixels * kMostBytesKept + masked);

    if (raster.depth <= 8) {
        RecordBuilder table(kColourTable);
        table.Int32(0);
        for (const auto& colour : raster.palette) table.Put(colour);
        const int last = (1 << raster.depth) - 1;
        for (int i = 0; raster.palette.empty() && i < 3 * (last + 1); ++i)
            table.Put(uint8_t(i / 3 * 255 / last));
        session.Emit(table);
    }
    EmitMask(raster.mask);
    session.Emit(GdpOf(kGdpTiledCellArrayBegin, corners)
                     .Int32(raster.columns)
                     .Int32(raster.rows)
                     .Int32(raster.depth)
                     .Int32(1)
                     .Int32(1)
                     .Int32(3));
    const size_t rowBytes = size_t(ComputeRowBytes32(raster.columns, raster.depth));
    std::vector<uint8_t> band(rowBytes * size_t(std::min(kBandRows, raster.rows)));
    for (int32_t top = 0; top < raster.rows; top += kBandRows) {
        const int32_t rows = std::min(kBandRows, raster.rows - top);
        for (int32_t row = 0; row < rows; ++row) raster.readRow(top + row, &band[size_t(row) * rowBytes]);
        session.Emit(RecordOf(kCellArray, corners)
                         .Int32(raster.columns)
                         .Int32(rows)
                         .Int32(-raster.depth)
                         .Int16(0)
                         .Put(band.data()));
    }
    session.Emit(GdpOf(kGdpTiledCellArrayEnd, {}));
}

} // namespace filters
