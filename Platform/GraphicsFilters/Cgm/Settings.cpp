// The elements that draw nothing: delimiters, descriptors, controls and attributes.
#include "Platform/GraphicsFilters/Cgm/Reader.h"

namespace filters::cgm {
namespace {
bool IsOn(Reader& reader) {
    return reader.in.Choice({"OFF", "ON"}) == 1;
}

// Clear text names the range of its numbers, which nothing needs.
template <int Precisions::*kBits> void SetBits(Reader& reader) {
    if (reader.in.IsBinary()) reader.state.precisions.*kBits = reader.Integer();
}

template <Precisions::Real Precisions::*kForm> void SetRealForm(Reader& reader) {
    if (!reader.in.IsBinary()) return;
    const bool isFloating = reader.in.Choice({}) == 0;
    const int64_t first = reader.Integer();
    reader.state.precisions.*kForm = {isFloating, first + reader.Integer() > 32 ? 64 : 32};
}

void SetColourPrecision(Reader& reader) {
    State& state = reader.state;
    const int32_t given = reader.Integer();
    state.precisions.colour = reader.in.IsBinary() ? given : int(std::bit_width(uint32_t(given)));
    if (!state.hasComponentExtent)
        std::ranges::fill(state.mostComponent, reader.in.IsBinary() ? std::exp2(given) - 1 : given);
}

void SetComponentExtent(Reader& reader) {
    State& state = reader.state;
    for (double& least : state.leastComponent) least = reader.in.Unsigned(state.precisions.colour);
    for (double& most : state.mostComponent) most = reader.in.Unsigned(state.precisions.colour);
    state.hasComponentExtent = true;
}

void SetColourModel(Reader& reader) {
    if (reader.Index() != 1) throw Failure{kFilterDamagedFile, "Only metafiles with RGB colors can be read."};
}

void SetFonts(Reader& reader) {
    reader.state.fonts.clear();
    while (reader.in.HasMore()) reader.state.fonts.push_back(reader.in.String());
}

// The factor is a floating-point number, whatever other numbers are.
void SetScaling(Reader& reader) {
    const Precisions::Real& usual = reader.state.precisions.real;
    const bool isMetric = reader.in.Choice({"ABSTRACT", "METRIC"}) == 1;
    reader.state.millimetresInUnit =
        isMetric ? reader.in.Real({true, usual.isFloating ? usual.bits : 32}) : 0;
}

void SetExtent(Reader& reader) {
    const Point first = reader.VdcPoint();
    reader.state.extent = {first, reader.VdcPoint()};
}

void DefineLineType(Reader& reader) {
    auto& [period, parts] = reader.state.lineTypes[reader.Index()];
    period = reader.SizeIn(reader.state.line.widthMode);
    for (parts.clear(); reader.in.HasMore();) parts.push_back(std::abs(double(reader.Integer())));
}

void SetClipRectangle(Reader& reader) {
    const Point first = reader.VdcPoint(), second = reader.VdcPoint();
    reader.state.clipRectangle = {first.x, first.y, second.x, second.y};
    reader.ApplyClip();
}

void SetClipIndicator(Reader& reader) {
    reader.state.clips = IsOn(reader);
    reader.ApplyClip();
}

// Of lines, edges and markers alike.
template <Line State::*kLine> struct Of {
    static void WidthMode(Reader& reader) {
        (reader.state.*kLine).widthMode = reader.in.Choice({"ABS", "SCALED", "FRACTIONAL", "MM"});
    }
    static void Type(Reader& reader) { (reader.state.*kLine).type = reader.Index(); }
    static void Width(Reader& reader) {
        (reader.state.*kLine).width = reader.SizeIn((reader.state.*kLine).widthMode);
    }
    static void Colour(Reader& reader) { (reader.state.*kLine).colour = reader.AnyColour(); }
    static void Cap(Reader& reader) {
        const int32_t cap = reader.Index();
        (reader.state.*kLine).cap = cap == 2 ? Pen::kButt : cap == 4 ? Pen::kSquare : Pen::kRound;
    }
    static void Join(Reader& reader) {
        const int32_t join = reader.Index();
        (reader.state.*kLine).join = join == 2 ? Pen::kMiter : join == 4 ? Pen::kBevel : Pen::kRound;
    }
};
using Lines = Of<&State::line>;
using Edges = Of<&State::edge>;
using Markers = Of<&State::marker>;

// One parameter for one field.
template <auto kField, auto kParameter> void Set(Reader& reader) {
    reader.state.*kField = (reader.*kParameter)();
}

void SetOrientation(Reader& reader) {
    const Point up = reader.VdcPoint(), base = reader.VdcPoint();
    if (up.Across(base) == 0) return;
    reader.state.up = up;
    reader.state.base = base;
}

void SetAlignment(Reader& reader) {
    reader.state.horizontalAlignment = reader.in.Choice({"NORMHORIZ", "LEFT", "CTR", "RIGHT"});
    reader.state.verticalAlignment = reader.in.Choice({"NORMVERT", "TOP", "CAP", "HALF", "BASE", "BOTTOM"});
}

void SetTextPath(Reader& reader) {
    if (reader.in.Choice({"RIGHT"}) != 0) reader.writer.session.NoteLoss("all text runs along its base line");
}

void SetPattern(Reader& reader) {
    const int32_t index = reader.Index();
    reader.state.patterns[index] = reader.ReadCells(false);
}

void SetPatternSize(Reader& reader) {
    const double height = reader.VdcPoint().Length();
    reader.state.patternSize = {reader.VdcPoint().Length(), height};
}

void SetColourTable(Reader& reader) {
    for (uint32_t index = reader.in.Unsigned(reader.state.precisions.colourIndex); reader.in.HasMore();
         ++index)
        reader.state.colourTable[index] = reader.DirectColour();
}

void EndMetafile(Reader& reader) {
    reader.EndPicture();
    reader.hasEnded = true;
}

constexpr Element kElements[] = {
    {0x002, "ENDMF", EndMetafile},
    {0x003, "BEGPIC", [](Reader& r) { r.BeginPicture(r.in.HasMore() ? r.in.String() : ""); }},
    {0x004, "BEGPICBODY", [](Reader& r) { r.BeginPictureBody(); }},
    {0x005, "ENDPIC", [](Reader& r) { r.EndPicture(); }},

    {0x103, "VDCTYPE",
     [](Reader& r) {
         r.state.precisions.vdcIsReal = r.in.Choice({"INTEGER", "REAL"}) == 1;
     }},
    {0x104, "INTEGERPREC", SetBits<&Precisions::integer>},
    {0x105, "REALPREC", SetRealForm<&Precisions::real>},
    {0x106, "INDEXPREC", SetBits<&Precisions::index>},
    {0x107, "COLRPREC", SetColourPrecision},
    {0x108, "COLRINDEXPREC", SetBits<&Precisions::colourIndex>},
    {0x10A, "COLRVALUEEXT", SetComponentExtent},
    {0x10D, "FONTLIST", SetFonts},
    {0x113, "COLRMODEL", SetColourModel},

    {0x201, "SCALEMODE", SetScaling},
    {0x202, "COLRMODE",
     [](Reader& r) {
         r.state.coloursAreDirect = r.in.Choice({"INDEXED", "DIRECT"}) == 1;
     }},
    {0x203, "LINEWIDTHMODE", Lines::WidthMode},
    {0x204, "MARKERSIZEMODE", Markers::WidthMode},
    {0x205, "EDGEWIDTHMODE", Edges::WidthMode},
    {0x206, "VDCEXT", SetExtent},
    {0x207, "BACKCOLR", [](Reader& r) { r.state.colourTable[0] = r.DirectColour(); }},
    {0x211, "LINEEDGETYPEDEF", DefineLineType},

    {0x301, "VDCINTEGERPREC", SetBits<&Precisions::vdcInteger>},
    {0x302, "VDCREALPREC", SetRealForm<&Precisions::vdcReal>},
    {0x305, "CLIPRECT", SetClipRectangle},
    {0x306, "CLIP", SetClipIndicator},
    {0x313, "MITRELIMIT", Set<&State::miterLimit, &Reader::Real>},

    {0x502, "LINETYPE", Lines::Type},
    {0x503, "LINEWIDTH", Lines::Width},
    {0x504, "LINECOLR", Lines::Colour},
    {0x506, "MARKERTYPE", Markers::Type},
    {0x507, "MARKERSIZE", Markers::Width},
    {0x508, "MARKERCOLR", Markers::Colour},
    {0x50A, "TEXTFONTINDEX", Set<&State::fontIndex, &Reader::Index>},
    {0x50C, "CHAREXPAN", Set<&State::expansion, &Reader::Real>},
    {0x50D, "CHARSPACE", Set<&State::spacing, &Reader::Real>},
    {0x50E, "TEXTCOLR", Set<&State::textColour, &Reader::AnyColour>},
    {0x50F, "CHARHEIGHT", Set<&State::characterHeight, &Reader::Vdc>},
    {0x510, "CHARORI", SetOrientation},
    {0x511, "TEXTPATH", SetTextPath},
    {0x512, "TEXTALIGN", SetAlignment},
    {0x516, "INTSTYLE",
     [](Reader& r) {
         r.state.interiorStyle = r.in.Choice({"HOLLOW", "SOLID", "PAT", "HATCH", "EMPTY"});
     }},
    {0x517, "FILLCOLR", Set<&State::fillColour, &Reader::AnyColour>},
    {0x518, "HATCHINDEX", Set<&State::hatchIndex, &Reader::Index>},
    {0x519, "PATINDEX", Set<&State::patternIndex, &Reader::Index>},
    {0x51B, "EDGETYPE", Edges::Type},
    {0x51C, "EDGEWIDTH", Edges::Width},
    {0x51D, "EDGECOLR", Edges::Colour},
    {0x51E, "EDGEVIS", [](Reader& r) { r.state.edgeIsVisible = IsOn(r); }},
    {0x51F, "FILLREFPT", Set<&State::fillReference, &Reader::VdcPoint>},
    {0x520, "PATTABLE", SetPattern},
    {0x521, "PATSIZE", SetPatternSize},
    {0x522, "COLRTABLE", SetColourTable},
    {0x525, "LINECAP", Lines::Cap},
    {0x526, "LINEJOIN", Lines::Join},
    {0x52C, "EDGECAP", Edges::Cap},
    {0x52D, "EDGEJOIN", Edges::Join},
};
} // namespace

const std::span<const Element> kSettings = kElements;

} // namespace filters::cgm
