// Shapes, clips and images as PostScript, in colour or for one plate.
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Output/PostScript/Output.h"

#include <algorithm>
#include <cmath>
#include <strings.h>

// Procedures, since "bind" in a placed file takes the names of operators for these, also where they are its
// own.
const char* const kPostScriptProlog = "/m{moveto}def /l{rlineto}def /c{rcurveto}def /z{closepath}def\n";

namespace {
constexpr double kFull = 65535;
constexpr double kThinnestLine = 0.24; // points

PostScriptOutput& Output() {
    return State<PostScriptOutput>();
}

bool IsSpotPlate(const ViewSettings& settings) {
    return settings.plateColor.flags & kColorSpot;
}

// The ink of the process plate that is printed.
size_t InkOfPlate(const ViewSettings& settings) {
    const uint16_t* const plate = settings.plateColor.components;
    return plate[0] ? 0 : plate[1] ? 1 : plate[2] ? 2 : 3;
}

// How much a colour has of it, from 0 to 1.
double ShareOfPlate(const CMYKColor& inks, const ViewSettings& settings) {
    if (IsSpotPlate(settings)) return 0;
    const uint16_t shares[] = {inks.cyan, inks.magenta, inks.yellow, inks.black};
    return shares[InkOfPlate(settings)] / kFull;
}

// Empty when nothing is to be painted: what is printed over others leaves them on the plates that it isn't
// on.
std::string ColorOperator(const ViewInk& ink, const ViewSettings& settings) {
    CMYKColor inks;
    ColorToCMYK(&ink.color, &inks);
    if (settings.outputFlags & kSeparations) {
        double share = ShareOfPlate(inks, settings);
        if (ink.color.flags & kColorSpot && !(settings.outputFlags & kSpotsAsProcess)) {
            const bool isItsPlate = strcasecmp(ink.name, settings.plateName) == 0;
            Output().isPlateUsed |= isItsPlate;
            share = isItsPlate ? ink.color.tint / kFull : 0;
        }
        return share == 0 && settings.outputFlags & kOverprint ? "" : Numbers({1 - share}, 4) + "setgray ";
    }
    if (GetColorModel(&ink.color) == kColorModelCMYK)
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
    for (int16_t i = 0; output.pass == PostScriptOutput::kPrinting && i < parts; points += counts[i++])
        output.Write(output.paths.Operators(toDevice, points, counts[i], isCurved));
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

// The samples of an image as PostScript has them: red, green and blue, or the four inks of a picture that has
// them, or the grey of the plate that is printed.
class SampleRows {
public:
    SampleRows(const PSPixelMap& image, const uint8_t* colorTable, const ViewSettings& settings)
        : image(image), colorTable(colorTable), settings(settings) {}

    size_t CountPlanes() const { return IsPlate() ? 1 : HasInks() ? 4 : 3; }

    std::vector<uint8_t> Row(int32_t number) const {
        PSPixelMap row = image;
        row.baseAddr += ptrdiff_t(number) * image.rowBytes;
        row.bounds.bottom = row.bounds.top + 1;
        const int32_t planes = HasInks() ? 4 : 3, width = row.bounds.right - row.bounds.left;
        std::vector<uint8_t> samples(size_t(width) * size_t(planes));
        const PSPixelMap packed{1, row.bounds,    HasInks() ? kCmykMode : kRgbMode, width * planes, planes,
                                1, samples.data()};
        ConvertPixelMap(&row, &packed, colorTable);
        if (IsPlate()) return PlateOf(samples);
        if (HasInks()) // no ink is 255 in the host, and 0 on paper
            for (uint8_t& ink : samples) ink = uint8_t(~ink);
        return samples;
    }

private:
    bool IsPlate() const { return settings.outputFlags & kSeparations; }
    bool HasInks() const { return image.imageMode == kCmykMode; }

    std::vector<uint8_t> PlateOf(const std::vector<uint8_t>& samples) const {
        const size_t planes = HasInks() ? 4 : 3;
        std::vector<uint8_t> plate(samples.size() / planes, 255);
        for (size_t i = 0; i < plate.size() && !IsSpotPlate(settings); i++) {
            const uint8_t* const pixel = &samples[i * planes];
            if (HasInks()) {
                plate[i] = pixel[InkOfPlate(settings)];
                continue;
            }
            CMYKColor inks;
            RGBToCMYK({uint16_t(pixel[0] * 257), uint16_t(pixel[1] * 257), uint16_t(pixel[2] * 257)}, &inks);
            plate[i] = uint8_t(std::lround(255 * (1 - ShareOfPlate(inks, settings))));
        }
        return plate;
    }

    const PSPixelMap& image;
    const uint8_t* colorTable;
    const ViewSettings& settings;
};

std::string HexLines(const std::vector<uint8_t>& bytes) {
    constexpr size_t kBytesOfLine = 39;
    std::string text;
    for (size_t i = 0; i < bytes.size(); i++) {
        text += "0123456789abcdef"[bytes[i] >> 4];
        text += "0123456789abcdef"[bytes[i] & 15];
        if ((i + 1) % kBytesOfLine == 0 || i + 1 == bytes.size()) text += '\n';
    }
    return text;
}

// They come opaque: see Views/Exporting.h.
int32_t DrawViewImage(const PSPixelMap* image, const PixelRect*, int32_t top, int32_t left,
                      const uint8_t* colorTable, const PSPixelMap*, int16_t) {
    const int32_t height = image->bounds.bottom - image->bounds.top,
                  width = image->bounds.right - image->bounds.left;
    if (height < 1 || width < 1) return 0;
    const SampleRows rows(*image, colorTable, CurrentView().settings);
    const size_t planes = rows.CountPlanes();
    Output().Write("/row " + std::to_string(size_t(width) * planes) + " string def " +
                   Numbers({double(width), double(height)}) + "8 [1 0 0 1 " +
                   Numbers({double(-left), double(-top)}) + "] {currentfile row readhexstring pop} " +
                   (planes == 1 ? "image\n" : "false " + std::to_string(planes) + " colorimage\n"));
    for (int32_t y = 0; y < height; y++) Output().Write(HexLines(rows.Row(y)));
    return 0;
}
} // namespace

void UsePostScriptProcs(ViewDrawProcs& procs) {
    procs.DrawViewPolygons = DrawPath<false>;
    procs.DrawViewCurves = DrawPath<true>;
    procs.BeginViewClip = BeginViewClip;
    procs.SetViewClip = SetViewClip;
    procs.EndViewClip = EndViewClip;
    procs.DrawViewImage = DrawViewImage;
    procs.NeedsTextShapes = [](const char*, int32_t) { return 1; };
    procs.ViewPrinterLanguage = [] { return kPostScriptLanguage; };
}
