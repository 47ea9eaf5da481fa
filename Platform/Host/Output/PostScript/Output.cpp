// What modules use to write PostScript of their own.
#include "Platform/Host/Output/PostScript/Output.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/State.h"

#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>
#include <utility>

namespace {
// A picture that is made on the way is drawn as for the screen. By its inks it is one for a printer, so that
// nobody uses colours that he has kept for the screen.
int32_t GetOutputMode() {
    const Purpose& purpose = CurrentView().purpose;
    if (purpose.GoesToExporter()) return State<PostScriptOutput>().pass;
    return purpose.Inks() == DrawnInks::None ? PostScriptOutput::kNone : PostScriptOutput::kDrawingPicture;
}

uint8_t GetOutputMatrix(Matrix* matrix) {
    ViewSettings settings = CurrentView().settings;
    if (GetOutputMode() != PostScriptOutput::kPrinting || (!settings.hasMatrix && !settings.hasAxes))
        return 0;
    settings.scaleH = settings.scaleV = kFixedOne;
    settings.origin = {0, 0};
    *matrix = ToMatrix(ToDevice(settings));
    return 1;
}

// The comments keep readers from taking those of a placed file for ours.
void WriteOutputBytes(const void* bytes, int32_t count) {
    PostScriptOutput& output = State<PostScriptOutput>();
    if (output.pass != PostScriptOutput::kPrinting) return;
    if (!std::exchange(output.isInModulesPart, true)) {
        output.Write("%%BeginDocument: (placed)\n");
        if (!output.painted.empty()) output.painted.back().isPlaced = true;
    }
    output.file->Write(bytes, size_t(count));
}

void EndOutputObject() {
    PostScriptOutput& output = State<PostScriptOutput>();
    if (std::exchange(output.isInModulesPart, false)) output.Write("\n%%EndDocument\n");
}

void WriteOutputText(const char* text) {
    WriteOutputBytes(text, int32_t(std::strlen(text)));
}

void WriteOutputNumber(double number, int32_t decimals) {
    WriteOutputText(Numbers({number}, decimals).c_str());
}

// It holds until the module puts back the state that it saved.
void SetOutputMatrix(const Matrix* matrix) {
    const Affine to = ToAffine(*matrix);
    WriteOutputText(('[' + Numbers({to.hh, to.hv, to.vh, to.vv, to.h, to.v}, 6) + "] concat\n").c_str());
}

void RegisterDocumentFont(int32_t, int16_t font, int32_t face) {
    PascalString name;
    GetPostScriptFontName(name, font, face);
    State<PostScriptOutput>().fonts.emplace(name + 1, name + 1 + name[0]);
}
} // namespace

void PostScriptOutput::Write(const std::string& text) const {
    if (pass == kPrinting) file->Write(text.data(), text.size());
}

void AddNumber(std::string& text, double number) {
    char digits[std::numeric_limits<double>::max_exponent10 + 32];
    const double withoutMinusZero = number + 0.0;
    text.append(digits,
                std::to_chars(digits, std::end(digits), withoutMinusZero, std::chars_format::fixed).ptr);
    text += ' ';
}

std::string Numbers(std::initializer_list<double> numbers, int decimals) {
    const double grid = std::pow(10, decimals);
    std::string all;
    for (const double number : numbers) AddNumber(all, std::round(number * grid) / grid);
    return all;
}

void BuildPostScriptOutput(HostProcs& procs) {
    procs.GetOutputMode = GetOutputMode;
    procs.GetOutputMatrix = GetOutputMatrix;
    procs.SetOutputMatrix = SetOutputMatrix;
    procs.WriteOutputBytes = WriteOutputBytes;
    procs.WriteOutputText = WriteOutputText;
    procs.WriteOutputNumber = WriteOutputNumber;
    procs.EndOutputObject = EndOutputObject;
    procs.RegisterDocumentFont = RegisterDocumentFont;
}
