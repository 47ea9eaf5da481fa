// The filter for Computer Graphics Metafiles.
#include "Platform/GraphicsFilters/Cgm/Reader.h"

#include <numeric>

namespace filters::cgm {

double Reader::Vdc() {
    const Precisions& precisions = state.precisions;
    return precisions.vdcIsReal || !in.IsBinary() ? in.Real(precisions.vdcReal)
                                                  : in.Signed(precisions.vdcInteger);
}

Point Reader::VdcPoint() {
    const double x = Vdc();
    return {x, Vdc()};
}

StreamColour Reader::DirectColour(int bits) {
    const bool isOwn = bits != 0 && bits != state.precisions.colour;
    double parts[3];
    for (size_t i = 0; i < 3; ++i) {
        const double value = in.Unsigned(isOwn ? bits : state.precisions.colour);
        const double least = isOwn ? 0 : state.leastComponent[i];
        const double most = isOwn ? std::exp2(bits) - 1 : state.mostComponent[i];
        parts[i] = most != least ? (value - least) / (most - least) : 0;
    }
    return Rgb(parts[0], parts[1], parts[2]);
}

Colour Reader::AnyColour() {
    return state.coloursAreDirect ? Colour{0, DirectColour()}
                                  : Colour{in.Unsigned(state.precisions.colourIndex)};
}

// The size, a precision of their own, and the cells; those of a binary cell array perhaps in runs.
Cells Reader::ReadCells(bool mayBeRuns) {
    constexpr int64_t kMostCells = 100'000'000;
    constexpr double kWorkForCell = 30;
    Cells cells{Integer(), Integer(), {}};
    if (cells.columns < 1 || cells.rows < 1 || int64_t(cells.columns) * cells.rows > kMostCells)
        ThrowDamaged();
    writer.session.Spend(kWorkForCell * cells.columns * cells.rows);
    int32_t bits = Integer();
    if (!in.IsBinary())
        bits = bits > 0 && state.coloursAreDirect ? int32_t(std::bit_width(uint32_t(bits)))
                                                  : 0; // it was the largest value
    const bool hasRows = mayBeRuns && in.IsBinary(), hasRuns = hasRows && in.Choice({}) == 0;
    for (int32_t row = 0; row < cells.rows; ++row) {
        if (hasRows) in.SkipToWord();
        for (int32_t left = cells.columns; left > 0;) {
            const int32_t count = hasRuns ? std::min(Integer(), left) : 1;
            if (count < 1) ThrowDamaged();
            const StreamColour colour =
                state.coloursAreDirect ? DirectColour(bits)
                                       : Resolved({in.Unsigned(bits ? bits : state.precisions.colourIndex)});
            cells.colours.insert(cells.colours.end(), size_t(count),
                                 {colour.components[0], colour.components[1], colour.components[2]});
            left -= count;
        }
    }
    return cells;
}

double Reader::Points(const Size& size, double nominalShare) const {
    const double value = std::abs(size.value);
    switch (size.mode) {
    case kAbsolute:
        return Points(value);
    case kFractional:
        return value * pageSize.x;
    case kMillimetres:
        return value * 72 / 25.4;
    default:
        return value * nominalShare * LongerSide();
    }
}

StreamColour Reader::Resolved(const Colour& colour) const {
    if (colour.direct) return *colour.direct;
    const auto found = state.colourTable.find(colour.index);
    return found == state.colourTable.end() ? Rgb(0, 0, 0) : found->second;
}

Pen Reader::PenOf(const Line& line) const {
    Pen pen{Resolved(line.colour), Points(line.width), line.cap, line.join, state.miterLimit};
    if (const auto own = state.lineTypes.find(line.type); own != state.lineTypes.end()) {
        const auto& [period, parts] = own->second;
        const double sum = std::accumulate(parts.begin(), parts.end(), 0.0);
        for (size_t i = 0; parts.size() > 1 && sum > 0 && i < parts.size(); ++i)
            pen.dashes.push_back(parts[i] / sum * Points(period));
    } else if (line.type > 0) {
        for (const LineType& known : kDashedLines)
            if (known.type == line.type) pen.dashes.assign(known.lengths, known.lengths + known.count);
    }
    return pen;
}

void Reader::BeginPicture(std::string name) {
    EndPicture();
    if (defaults)
        state = *defaults;
    else
        defaults = state;
    pictureName = std::move(name);
}

// A picture without a size of its own gets one that fits the usual paper.
void Reader::BeginPictureBody() {
    constexpr double kUsualSide = 576, kLargestSide = 32000; // points
    if (isInBody) return;
    const double most = state.precisions.vdcIsReal ? 1 : 32767;
    const auto [first, second] = state.extent.value_or(std::pair{Point(), Point{most, most}});
    const Point span = second - first;
    const double longer = std::max(std::abs(span.x), std::abs(span.y));
    double points = state.millimetresInUnit * 72 / 25.4;
    if (!(points * longer >= 1 && points * longer <= kLargestSide)) points = kUsualSide / longer;
    topLeft = {first.x, second.y};
    scale = {std::copysign(points, span.x), -std::copysign(points, span.y)};
    pageSize = {Points(span.x), Points(span.y)};
    writer.BeginPage(pageSize.x, pageSize.y, pictureName);
    isInBody = hasPicture = true;
    isClipped = false;
    // What lies beside a picture would show when another one's page is larger.
    if (hasSeveralPictures) writer.PushClip(Path::Of(Box{0, 0, pageSize.x, pageSize.y}));
    if (const StreamColour paper = Resolved({0}); paper != Rgb(1, 1, 1))
        writer.Draw(Path::Of(Box{0, 0, pageSize.x, pageSize.y}), {.fill = Paint{paper}});
    ApplyClip();
}

// Text that is wider than its box is narrowed.
void Reader::EndText() {
    if (!text) return;
    const double width = writer.WidthOf(*text);
    for (TextSpan& span : text->spans)
        if (textWidth > 0 && width > textWidth) span.expansion *= textWidth / width;
    writer.Draw(*text);
    text.reset();
}

void Reader::EndPicture() {
    if (!std::exchange(isInBody, false)) return;
    EndText();
    figure.reset();
    writer.EndPage();
}

void Reader::ApplyClip() {
    if (!isInBody) return;
    if (isClipped) writer.Pop();
    isClipped = state.clips && state.clipRectangle;
    if (!isClipped) return;
    Box box;
    box.Include(OnPage({state.clipRectangle->left, state.clipRectangle->top}));
    box.Include(OnPage({state.clipRectangle->right, state.clipRectangle->bottom}));
    writer.PushClip(Path::Of(box));
}

static const Element* Find(std::span<const Element> family, const Elements& in) {
    const auto found = std::ranges::find_if(family, [&](const Element& element) {
        return in.IsBinary() ? element.code != 0 && element.code == in.code : element.name == in.name;
    });
    return found == family.end() ? nullptr : &*found;
}

static std::unique_ptr<Elements> ElementsOf(const Session& session) {
    return session.Text().starts_with('\0') ? BinaryElements(session.Bytes())
                                            : ClearTextElements(session.Text());
}

static bool HasSeveralPictures(const Session& session) {
    constexpr int kEnd = 2, kBeginPicture = 3;
    int pictures = 0;
    const std::unique_ptr<Elements> in = ElementsOf(session);
    while (pictures < 2 && in->Next() && in->code != kEnd && in->name != "ENDMF")
        pictures += in->code == kBeginPicture || in->name == "BEGPIC";
    return pictures > 1;
}

} // namespace filters::cgm

void filters::ReadDrawing(Session& session) {
    using namespace cgm;
    constexpr int kProgressInterval = 256;
    const std::unique_ptr<Elements> in = ElementsOf(session);
    Reader reader(session, *in);
    reader.hasSeveralPictures = HasSeveralPictures(session);
    for (size_t count = 0; !reader.hasEnded; ++count) {
        if (!in->Next()) {
            if (!reader.hasPicture) ThrowDamaged();
            reader.EndPicture();
            session.NoteLoss(kCutShort);
            break;
        }
        if (count % kProgressInterval == 0) session.Progress(in->FractionRead());
        if (const Element* primitive = Find(kPrimitives, *in)) {
            if (reader.isInBody) primitive->read(reader);
        } else if (const Element* setting = Find(kSettings, *in)) {
            setting->read(reader);
        }
    }
    reader.writer.Finish();
}
