#include "Platform/Host/Output/Export/Settings.h"
#include "Platform/Host/Document/Images/Pictures.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Ground/Preferences/ScriptOptions.h"
#include "Platform/Host/Ground/Settings.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

constexpr double kLeastResolution = 1, kMostResolution = 2400;

void SetResolution(double dotsPerInch) {
    if (dotsPerInch >= kLeastResolution)
        State<RenderDefaults>().dotsPerInch = std::min(dotsPerInch, kMostResolution);
}

// Tells the user of an option that the format has.
void Offer(const std::string& usual, const char* key, const char* values) {
    const std::string value = OptionValue(usual, key);
    if (!value.empty()) TakeSetting(KnownSetting{key, 0, values, value});
}

constexpr struct {
    const char* name;
    ImageMode mode;
} kModes[] = {{"gray", kGrayMode}, {"bitmap", kBitmapMode}};

void Apply(const std::string& options) {
    SetResolution(atof(OptionValue(options, "reso").c_str()));
    State<RenderDefaults>().width = std::clamp(atoi(OptionValue(options, "width").c_str()), 0, kLongestSide);
    const std::string smooth = OptionValue(options, "anti");
    if (!smooth.empty()) State<RenderDefaults>().isSmooth = smooth == "yes";
    for (const auto& [name, mode] : kModes)
        if (OptionValue(options, "imgm") == name) State<RenderDefaults>().mode = mode;
    const std::string paper = OptionValue(options, "paper");
    if (!paper.empty()) State<RenderDefaults>().hasPaper = paper == "yes";
}

// For modules that draw pages themselves and write what they see as images, one for each pixel of a screen.
// Such pages scroll down, so that their width alone has to fit.
int32_t ScreenResolution(const Document& document) {
    constexpr double kUsual = 72;
    const Fixed width = PageArea(*document.currentPage).right;
    const bool isDrawing = FinestResolutionIn(document) == 0;
    const double most = MostDotsPerInch({0, 0, width, width}, isDrawing);
    return std::max(1, int32_t(std::min(kUsual, most)));
}

// What a module says of the renders that follow.
struct ExportOptionRecord {
    double resolution;
    int32_t size;
    int16_t values[4];
};
static_assert(sizeof(ExportOptionRecord) == 24);

struct ExportSettings {
    RenderDefaults former;
    int32_t made = 0;
};

Status NewExportSetting(int32_t, OwnerCode, const void* record, int32_t size, ExportSettingRef* setting) {
    ExportOptionRecord options;
    if (size != int32_t(sizeof options)) return kBadParameter;
    memcpy(&options, record, sizeof options);
    ExportSettings& settings = State<ExportSettings>();
    settings.former = State<RenderDefaults>();
    SetResolution(options.resolution);
    State<RenderDefaults>().isExact = true;
    *setting = {++settings.made};
    return kNoError;
}

void DisposeExportSetting(ExportSettingRef setting) {
    if (setting) State<RenderDefaults>() = State<ExportSettings>().former;
}

// Exports get their options with the request; there are no others.
int32_t GetHostExportSetting(int32_t) {
    return 0;
}
int32_t GetHostExportValue(int32_t) {
    return 0;
}

} // namespace

RenderingFor::RenderingFor(const FileFormatRecord& format, const std::string& options)
    : former(State<RenderDefaults>()), formerResolution(hostGlobals->currentView->resolution) {
    const std::string usual(format.options, strnlen(format.options, sizeof format.options));
    const std::string asked = options.empty() ? ScriptOptionsOf(format.extension) : options;
    Offer(usual, "reso", "1 to 2400 pixels an inch");
    Offer(usual, "anti", "yes, no");
    Offer(usual, "imgm", "rgb, gray, bitmap");
    // Modules that draw the pages of their pictures themselves say only that these have a width.
    const bool getsPicture = !OptionValue(usual, "imgm").empty(),
               isForPictures = getsPicture || !OptionValue(usual, "width").empty(),
               isForScreens = !OptionValue(usual, "iImageFormat").empty();
    if (isForPictures)
        TakeSetting(KnownSetting{"width", 0, "1 to " + std::to_string(kLongestSide) + " pixels"});
    if (getsPicture) TakeSetting(KnownSetting{"paper", 0, "yes, no"});
    Apply(usual);
    Apply(asked);
    State<RenderDefaults>().isExact =
        asked != usual && !(OptionValue(asked, "reso") + OptionValue(asked, "width")).empty();
    const Document* const document = CurrentDocument();
    if (document && isForPictures)
        hostGlobals->currentView->resolution =
            int32_t(std::lround(WantedResolution(*document, PageArea(*document->currentPage))));
    if (document && isForScreens) hostGlobals->currentView->resolution = ScreenResolution(*document);
}

RenderingFor::~RenderingFor() {
    State<RenderDefaults>() = former;
    hostGlobals->currentView->resolution = formerResolution;
}

void BuildExportSettings(ExportProcs& procs) {
    procs.NewExportSetting = NewExportSetting;
    procs.DisposeExportSetting = DisposeExportSetting;
    procs.GetHostExportSetting = GetHostExportSetting;
    procs.GetHostExportValue = GetHostExportValue;
}
