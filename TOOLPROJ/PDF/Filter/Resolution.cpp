// The one setting of an export: how fine its pictures are.
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/PDF/Filter/PdfFilter.h"
#include "TOOLPROJ/PDF/Objects/PdfErrors.h"

#include <cstring>

namespace {
constexpr int16_t kScreenResolution = 72, kPrinterResolution = 300, kFinestResolution = 600;

std::optional<int16_t> ResolutionOption(const char* options) {
    char value[16];
    if (!host->GetOptionValue("reso", options, value, sizeof value)) return std::nullopt;
    if (std::strcmp(value, "300") == 0) return kPrinterResolution;
    if (std::strcmp(value, "72") != 0)
        host->ShowNotice("The pictures of a PDF file have 72 or 300 dots per inch; these get 72.", "OK");
    return kScreenResolution;
}
} // namespace

void CPdfFilter::FillFormatDefaults(FileFormatRecord& record) {
    record.hasOptions = 1;
    std::strcpy(record.options, "reso=72");
}

Status CPdfFilter::GetExportOptions(const ExportScript& script, AnyBlock* block) {
    if (const Status status = host->VerifyMemResult(host->NewBlock(block, sizeof(int16_t)))) return status;
    const std::string_view options = script.optionsLength > 0 ? script.options : "";
    const bool isForPrinter = options.find("Printer", options.find("OutputRez,")) != std::string_view::npos;
    *Block<int16_t>(*block) = isForPrinter ? kPrinterResolution : kScreenResolution;
    return kNoError;
}

bool CPdfFilter::LoadStoredOptions() {
    if (host->GetPlaybackMode() != kPlaybackScript) return false;
    host->DescribeOption(
        "reso", "72, 300",
        "72, and 300 when there are finer pictures, some between two points, or faded shapes");
    const ScriptOptionKey key{8, "pdf"};
    const ScriptOptions* options =
        host->GetScriptOptions(kPlaybackScript, host->FindScriptOptions(kPlaybackScript, &key));
    if (!options || options->hasNone) return false;
    if (const std::optional<int16_t> resolution = ResolutionOption(options->text))
        settings.resolution = uint16_t(*resolution);
    return true;
}

bool CPdfFilter::Prepare(const void* options) {
    if (LoadStoredOptions()) return true;
    int32_t resolution = options ? *static_cast<const int16_t*>(options) : 0;
    if (resolution < kScreenResolution || resolution > kFinestResolution) {
        const int32_t button = AskChoice(kButtonScreen, kButtonPrinter, true, kAskResolution);
        if (!button) return PushError(kErrorCanceled);
        resolution = button == kButtonPrinter ? kPrinterResolution : hostGlobals->currentView->resolution;
    }
    settings.resolution = uint16_t(resolution ? resolution : kScreenResolution);
    return true;
}
