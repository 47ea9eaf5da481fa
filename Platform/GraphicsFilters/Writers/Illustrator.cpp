// Illustrator files: PostScript in the operators of that format, which a short prolog of our own defines.
#include "Platform/GraphicsFilters/Support/IllustratorOperators.h"
#include "Platform/GraphicsFilters/Support/Writing/Device.h"
#include "Platform/Windows/Kernel/CodePages.h"

#include <cctype>

using namespace filters;
using namespace filters::writing;

namespace {
constexpr int kFirstWithPictures = 6, kFirstWithRgb = 7, kNewest = 8;
constexpr size_t kLongestTitle = 48; // a comment has no second line

std::string StringOf(const std::string& text) {
    constexpr size_t kLongestLine = 200;
    std::string written = "(";
    size_t lineStart = 0;
    for (const uint8_t c : text) {
        if (c < ' ' || c > '~' || c == '(' || c == ')' || c == '\\')
            written += {'\\', char('0' + (c >> 6)), char('0' + (c >> 3 & 7)), char('0' + (c & 7))};
        else
            written += char(c);
        if (written.size() - lineStart > kLongestLine) lineStart = (written += "\\\n").size();
    }
    return written + ")";
}

// "Times New Roman,Bold" is "TimesNewRoman,Bold".
std::string NameOf(std::string font) {
    std::erase_if(
        font, [](uint8_t c) { return c > '~' || (!std::isalnum(c) && c != '-' && c != ',' && c != '_'); });
    return font.empty() ? "Helvetica" : font;
}

class Illustrator : public Device {
public:
    using Device::Device;

    void Begin() override {
        const std::string first = "%!PS-Adobe-3.0";
        if (sheet.hasPreview) out << first << std::string(kPreviewHeaderSize - first.size() - 1, ' ') << "\n";
        constexpr const char* kVersions[][2] = {{"5.5", "1.2"}, {"6.0", "2.0"}, {"7.0", "3"}, {"8.0", "4.0"}};
        const auto [application, format] = kVersions[version - 5];
        out << first << (sheet.hasPreview ? " EPSF-3.0" : "") << "\n%%Creator: Adobe Illustrator(R) "
            << application << " format by " << sheet.creator
            << "\n%%Title: " << StringOf(CutName(sheet.title, kLongestTitle)) << "\n%%BoundingBox: 0 0 "
            << sheet.width << " " << sheet.height << "\n%AI5_FileFormat " << format
            << "\n%AI3_ColorUsage: Color\n%AI5_ArtSize: " << sheet.width << " " << sheet.height
            << "\n%%EndComments\n%%BeginProlog\n%%BeginResource: procset Orvane_operators 1.0 0\n"
            << kIllustratorOperators
            << "end\n%%EndResource\n%%EndProlog\n%%BeginSetup\nOrvane_operators begin\n";
        // Only for a file that is printed by itself: a program that places it on a page has its own showpage.
        if (!sheet.hasPreview)
            out << "/showpage load systemdict /showpage get eq {/setpagedevice where {pop 1 dict dup "
                   "/PageSize ["
                << sheet.width << " " << sheet.height << "] put setpagedevice} if} if\n";
        out << "%%EndSetup\n1 XR\n"; // even-odd
    }

    void End() override { out << "%%PageTrailer\nshowpage\n%%Trailer\nend\n%%EOF\n"; }

    void BeginLayer(int number, const std::string& name) override {
        const bool isPrinted = number >= 0;
        out << "%AI5_BeginLayer\n1 1 1 " << isPrinted << " 0 0 0 79 128 255 Lb\n"
            << StringOf(name) << " Ln\n";
    }

    void EndLayer() override { out << "LB\n%AI5_EndLayer--\n"; }

    void DrawShape(const Shape& shape) override {
        if (shape.fill) SetFill(*shape.fill);
        if (shape.pen) SetPen(*shape.pen);
        std::string operators = !shape.pen ? "Ff" : shape.fill ? "Bb" : "Ss";
        // Readers join the last dash of a closed path to its first one, so dashed ones stay open.
        if (shape.pen && !shape.pen->Dashes().empty()) operators[1] = operators[0];
        WritePath(shape.path.contours, operators);
    }

    void DrawText(const Text& text) override {
        constexpr int kFilled = 0, kFilledWithLine = 2;
        SetFill(text.isOutlined ? kWhite : text.colour);
        if (text.isOutlined) SetPen(text.OutlinePen());
        out << "0 To\n" << text.base.x << " " << -text.base.y << " " << text.up.x << " " << -text.up.y << " ";
        WritePoint(text.start);
        const double tracking = text.expansion > 0 ? text.spacing / text.expansion / text.size * 1000 : 0;
        out << "0 Tp\nTP\n"
            << (text.isOutlined ? kFilledWithLine : kFilled) << " Tr\n/" << NameOf(text.PostScriptName())
            << " " << text.size << " Tf\n"
            << text.expansion * 100 << " Tz\n"
            << tracking << " Tt\n"
            << StringOf(text.characters) << " Tx\nTO\n";
    }

    void DrawPicture(const Picture& picture) override {
        if (version < kFirstWithPictures) return;
        out << "%AI5_File:\n%AI5_BeginRaster\n[ " << picture.box.Width() / picture.width << " 0 0 "
            << picture.box.Height() / picture.height << " ";
        WritePoint({picture.box.left, picture.box.top});
        out << "] 0 0 " << picture.width << " " << picture.height << " " << picture.width << " "
            << picture.height << " 8 3 0 0 0 0 XI\n";
        constexpr size_t kBytesInLine = 36;
        constexpr char kDigits[] = "0123456789ABCDEF";
        std::string line;
        for (size_t first = 0; first < picture.pixels.size(); first += kBytesInLine) {
            line = "%";
            for (size_t i = first; i < std::min(first + kBytesInLine, picture.pixels.size()); ++i)
                line += {kDigits[picture.pixels[i] >> 4], kDigits[picture.pixels[i] & 15]};
            out << line << "\n";
        }
        out << "%AI5_EndRaster\n";
    }

    bool BeginClip(const std::vector<Path>& paths) override {
        if (paths.size() != 1) return false;
        out << "q\n";
        WritePath(paths[0].contours, "Nn", "h W ");
        return true;
    }

    void EndClip() override {
        out << "Q\n";
        pen.reset();
    }

private:
    void WritePoint(Point point) { out << point.x << " " << sheet.height - point.y << " "; }

    // The operators are those for an open and for a closed contour.
    void WritePath(const std::vector<Contour>& contours, std::string_view operators,
                   std::string_view before = "") {
        if (contours.size() > 1) out << "*u\n";
        for (const Contour& contour : contours) {
            WritePoint(contour.points[0]);
            out << "m\n";
            for (size_t i = 0; i + 3 < contour.points.size(); i += 3) {
                const Point* const p = &contour.points[i];
                for (int n = IsStraight(p) ? 3 : 1; n <= 3; ++n) WritePoint(p[n]);
                out << (IsStraight(p) ? "L\n" : "C\n");
            }
            out << before << operators.substr(contour.isClosed, 1) << "\n";
        }
        if (contours.size() > 1) out << "*U\n";
    }

    void WriteColour(const Colour& colour, const char* ofCmyk, const char* ofRgb) {
        if (colour.isCmyk || version < kFirstWithRgb) {
            for (const uint8_t ink : colour.cmyk) out << ink / 255.0 << " ";
            out << ofCmyk;
        } else {
            for (const uint8_t light : colour.rgb) out << light / 255.0 << " ";
            out << ofRgb;
        }
    }

    void SetFill(const Colour& wanted) {
        if (std::exchange(fill, wanted) != wanted) WriteColour(wanted, "k\n", "Xa\n");
    }

    void SetPen(const Pen& wanted) {
        if (std::exchange(pen, wanted) == wanted) return;
        WriteColour(wanted.colour, "K\n", "XA\n");
        out << wanted.cap << " J " << wanted.join << " j " << wanted.miterLimit << " M " << wanted.width
            << " w [";
        for (const double length : wanted.Dashes()) out << length << " ";
        out << "] 0 d\n";
    }

    const int version = sheet.formatVersion ? std::clamp(sheet.formatVersion, 5, kNewest) : kNewest;
    std::optional<Colour> fill;
    std::optional<Pen> pen;
};
} // namespace

FILTER_DEVICE(Illustrator)
