// Shapes and clips as PostScript, in colour or for one plate.
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Output/PostScript/Output.h"
#include "Platform/Host/Output/PostScript/Plates.h"

#include <algorithm>
#include <cmath>
#include <strings.h>

// Procedures, since "bind" in a placed file takes the names of operators for these, also where they are its
// own.
const char* const kPostScriptProlog =
    "/m{moveto}def /l{rlineto}def /c{rcurveto}def /z{closepath}def\n"
    "/picture {/planes exch def 3 index /columns exch def /letters currentfile /ASCII85Decode filter def "
    "letters <</Predictor 15 /Colors planes /Columns columns>> /FlateDecode filter planes 1 eq {image} "
    "{false planes colorimage} ifelse letters flushfile} def\n";

namespace {
constexpr double kFull = 65535;
constexpr double kThinnestLine = 0.24; // points

PostScriptOutput& Output() {
    return State<PostScriptOutput>();
}

// Empty when nothing is to be painted: what is printed over others leaves them on the plates that it isn't
// on.
std::string ColorOperator(const ViewInk& ink, const ViewSettings& settings) {
    CMYKColor inks;
    ColorToCMYK(&ink.color, &inks);
    const bool hasInks = GetColorModel(&ink.color) == kColorModelCMYK;
    if (!IsNeutral(ink.color)) Output().NoteColor(hasInks);
    if (settings.outputFlags & kSeparations) {
        double share = ShareOfPlate(inks, settings);
        if (ink.color.flags & kColorSpot && !(settings.outputFlags & kSpotsAsProcess)) {
            const bool isItsPlate = strcasecmp(ink.name, settings.plateName) == 0;
            Output().isPlateUsed |= isItsPlate;
            share = isItsPlate ? ink.color.tint / kFull : 0;
        }
        const bool overprints =
            settings.outputFlags & kOverprint || GetObjectFlags(CurrentView().drawnObject) & kObjectOverprint;
        return share == 0 && overprints ? "" : Numbers({1 - share}, 4) + "setgray ";
    }
    if (hasInks)
        return Numbers({inks.cyan / kFull, inks.magenta / kFull, inks.yellow / kFull, inks.black / kFull},
                       4) +
               "setcmykcolor ";
    RGBColor rgb;
    ColorToRGB(&ink.color, &rgb);
    return Numbers({rgb.red / kFull, rgb.green / kFull, rgb.blue / kFull}, 4) + "setrgbcolor ";
}

std::string PenOperators(const ViewSettings& settings) {
    const double scale = ToPoints(settings.scaleH);
    const double miterLimit = settings.miterAngle > 0 ? 1 / std::sin(ToPoints(settings.miterAngle) / 2) : 10;
    std::string dashes;
    for (int16_t i = 0; settings.hasDash && i < std::min<int16_t>(settings.dash.count, 14); i++)
        dashes += Numbers({std::max(ToPoints(settings.dash.lengths[i]) * scale, 0.01)});
    return Numbers({std::max(ToPoints(settings.penWidth), kThinnestLine) * scale}) + "setlinewidth " +
           std::to_string(std::clamp(settings.lineCap, 0, 2)) + " setlinecap " +
           std::to_string(std::clamp(settings.lineJoin, 0, 2)) + " setlinejoin " +
           Numbers({std::max(miterLimit, 1.0)}) + "setmiterlimit [" + dashes + "] 0 setdash\n";
}

void SetClip() {
    Output().Write(Output().clipIsNonZero ? "clip newpath\n" : "eoclip newpath\n");
}

template <bool isCurved>
int32_t DrawPath(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    const ViewSettings& settings = CurrentView().settings;
    const Affine toDevice = ToDevice(settings);
    PostScriptOutput& output = Output();
    const bool isDashed = kind & kDrawFrame && settings.hasDash;
    for (int16_t i = 0; output.pass == PostScriptOutput::kPrinting && i < parts; points += counts[i++])
        output.Write(output.paths.Operators(toDevice, points, counts[i], isCurved, isDashed));
    if (kind & kDrawClip) {
        Output().clipIsNonZero = settings.nonZeroWinding;
        if (!Output().isInClip) SetClip();
        return 0;
    }
    const auto color = [&](int32_t parts, const ViewInk& ink) {
        return kind & parts ? ColorOperator(ink, settings) : "";
    };
    const std::string fill = color(kDrawFill | kDrawFillWithPen,
                                   kind & kDrawFill ? settings.fill : settings.pen),
                      pen = color(kDrawFrame, settings.pen);
    if (!fill.empty())
        Output().Write("gsave " + fill + (settings.nonZeroWinding ? "fill" : "eofill") + " grestore\n");
    Output().Write(pen.empty() ? "newpath\n" : PenOperators(settings) + pen + "stroke\n");
    return 0;
}

int32_t BeginViewClip() {
    Output().isInClip = true;
    Output().Write("gsave\n");
    return 0;
}
int32_t SetViewClip() {
    Output().isInClip = false;
    SetClip();
    return 1;
}
int32_t EndViewClip() {
    Output().Write("grestore\n");
    return 0;
}

} // namespace

void UsePostScriptProcs(ViewDrawProcs& procs) {
    procs.DrawViewPolygons = DrawPath<false>;
    procs.DrawViewCurves = DrawPath<true>;
    procs.BeginViewClip = BeginViewClip;
    procs.SetViewClip = SetViewClip;
    procs.EndViewClip = EndViewClip;
    procs.DrawViewImage = DrawPostScriptImage;
    procs.NeedsTextShapes = [](const char*, int32_t) { return 1; };
    procs.ViewPrinterLanguage = [] { return kPostScriptLanguage; };
}
