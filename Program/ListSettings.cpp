// Nobody keeps a list of settings: they are found by doing the work once on a sample and noting what is asked
// for.
#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Desk/Commands/Reach.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/Preferences/Preferences.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Platform/Windows/Kernel/Paths.h"
#include "Program/MenuCommand.h"
#include "Program/PageFiles.h"
#include "Program/Program.h"
#include "Program/StagedFile.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <filesystem>
#include <functional>

namespace fs = std::filesystem;

namespace {
// Nobody looks at a preview here, with its buttons and lists that have pictures for names.
bool IsForTheEye(const KnownSetting& setting) {
    const bool hasName =
        std::ranges::any_of(setting.name, [](char letter) { return std::isalnum(uint8_t(letter)); });
    return !hasName || (setting.values == "yes, no" && setting.name.ends_with("Preview"));
}

// What a setting of the format has as well: the same choice, or the one of which this is a button.
bool IsRepeated(const KnownSetting& item) {
    return std::ranges::any_of(KnownSettings(), [&](const KnownSetting& setting) {
        if (setting.item) return false;
        const bool isButton = item.values == "yes, no" &&
                              (" " + setting.values + ",").find(" " + item.name + ",") != std::string::npos;
        return isButton || (item.name == setting.name && item.usual == setting.usual);
    });
}

bool IsOffered(const KnownSetting& setting) {
    return !setting.item || !(setting.values.empty() || IsForTheEye(setting) || IsRepeated(setting));
}

// Those that were asked for since the last time.
void PrintNew(const std::string& heading, size_t& printed) {
    const std::vector<KnownSetting>& known = KnownSettings();
    std::vector<std::string> lines;
    for (; printed < known.size(); ++printed) {
        const KnownSetting& setting = known[printed];
        if (!IsOffered(setting)) continue;
        std::string line = "  " + NameToGive(setting);
        line.resize(std::max<size_t>(line.size(), 30), ' ');
        line += ' ' + setting.values;
        lines.push_back(setting.usual.empty() ? line : line + " (default: " + setting.usual + ")");
    }
    std::printf("%s%s\n", ForTerminal(heading).c_str(), lines.empty() ? " has no settings." : ":");
    for (const std::string& line : lines) std::puts(ForTerminal(line).c_str());
}

// A file that is never put in its place.
StagedFile TrialFile(const std::string& extension) {
    return StagedFile(TemporaryFolder() + "trial" + extension);
}

void TryWriting(const std::string& extension) {
    host->NewDocumentOfKind(kDocumentIllustration);
    const ObjectRef square = host->NewObject();
    constexpr Fixed kSide = 32 * kFixedOne; // that of icons, which have no other
    const FixedRect frame{0, 0, kSide, kSide};
    hostGlobals->hostServices->documents->SetDocumentSize(kSide, kSide);
    host->SetObjectKind(kObjKindRect, square);
    host->SetObjectFrame(square, &frame);
    PageFilesFor("trial" + extension);
    Write(TrialFile(extension).Path(), "trial" + extension);
}

void TryCommand(const NamedCommand& command) {
    const StagedFile file = TrialFile("");
    State<FileChoices>().answers.push_back({{file.Path()}});
    for (const char* sample : {"/lake.jpg", "/poster.pdf"}) {
        const std::string path = SAMPLES_FOLDER + std::string(sample);
        Open(path);
        ExchangeKnownSettings({}); // what opening it asked for
        if (ChooseOnAll(path, command)) return;
    }
}
} // namespace

std::vector<std::string> OfferedSettings() {
    std::vector<std::string> names;
    for (const KnownSetting& setting : KnownSettings())
        if (IsOffered(setting)) names.push_back(NameToGive(setting));
    return names;
}

void LearnSettings(const std::string& subject, const std::function<void(const std::string& heading)>& heard) {
    LeavePreferencesAlone();
    const bool isFile = fs::is_regular_file(subject);
    if (isFile) {
        const Settings given = GivenSettings();
        GiveSettings({{"To", "1"}}); // the first page of a long scan has them all
        OpenWhole(subject);
        GiveSettings(given);
        heard("Reading " + subject);
    }
    const std::string extension = '.' + subject.substr(subject.rfind('.') + 1);
    if (std::ranges::any_of(ExportFormats(),
                            [&](const auto& each) { return FitsName(each, "a" + extension); })) {
        TryWriting(extension);
        heard("Writing " + extension + " files" + (extension == ".dxf" ? ", in inches" : ""));
    } else if (!isFile) {
        TryCommand(CommandOfName(subject));
        heard(subject);
    }
}

// Paint tools want a picture to work on.
void ListToolOptions(const std::string& name) {
    LeavePreferencesAlone();
    const ListenerRef tool = ToolOfName(name);
    Open(SAMPLES_FOLDER "/lake.jpg");
    if (host->IsToolOfKind(tool, kPaintTool)) StartPainting(DocumentObjects().front());
    size_t printed = KnownSettings().size();
    ChooseTool(tool);
    host->SendToolMessage(tool, kMsgToolOptions, nullptr);
    PrintNew(name, printed);
}

void ListSettings(const std::string& subject) {
    if (subject.empty()) throw Failure("It is: " + ProgramName() + " list settings FILE, FORMAT or COMMAND.");
    size_t printed = 0;
    LearnSettings(subject, [&](const std::string& heading) { PrintNew(heading, printed); });
}
