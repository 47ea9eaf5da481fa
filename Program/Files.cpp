#include "Platform/Host/Desk/Commands/Reach.h"
#include "Platform/Host/Desk/Dialogs/Script.h"
#include "Platform/Host/Document/Images/Pictures.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/Patterns.h"
#include "Platform/Host/Ground/HostText.h"
#include "Platform/Host/Ground/Preferences/ScriptOptions.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Platform/Host/Output/Export/ReadingForPicture.h"
#include "Platform/Windows/Kernel/Paths.h"
#include "Program/ManyFiles.h"
#include "Program/PageFiles.h"
#include "Program/StagedFile.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <memory>
#include <strings.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
// A sentence for a file request that failed; none when an alert has told the user already.
void Check(const FileOutcome& outcome, const std::string& action, const std::string& otherwise) {
    if (outcome.Succeeded()) return;
    if (outcome.result == kFileCanceled) {
        StopIfAsked();
        CheckSettings();
        throw Failure(AreDialogsCanceled() ? "Cancelled." : "Stopped.");
    }
    if (!outcome.message.empty()) throw Failure(outcome.message);
    if (HasFailureBeenShown()) throw ReportedFailure();
    if (!outcome.status) throw Failure(otherwise);
    host->ReportError(outcome.status, action.c_str(), nullptr);
    throw ReportedFailure();
}

auto FindFormat(const std::string& path) {
    return std::ranges::find_if(ExportFormats(),
                                [&](const FileFormatRecord& format) { return FitsName(format, path); });
}

// Options with blanks between them are numbers under a programmer's names. People get the dialog of such a
// format, with its labels, unless they use one of those names.
bool GoesByDialog(const FileFormatRecord& format) {
    return HasBlanksBetweenOptions(format.options) &&
           std::ranges::all_of(UnknownSettings(), [&](const auto& setting) {
               return OptionValue(format.options, setting.first).empty();
           });
}

// Whether the pictures of a file should be for a printer, since a screen's would be coarser than those that
// there are, or than letters and edges that fade.
bool IsForPrinter() {
    constexpr double kNearlyScreen = 73; // resolutions are rarely exact
    const Document& document = *CurrentDocument();
    return FinestResolutionIn(document) > kNearlyScreen || HasFadedShapes(document);
}

// What a format gets when the user chooses nothing. Pictures stand on its pixels, so those of a screen would
// leave gaps beside some.
std::string UsualOptions(const FileFormatRecord& format) {
    const std::string usual(format.options, strnlen(format.options, sizeof format.options));
    if (usual != "reso=72") return usual;
    return IsForPrinter() || HasPicturesBetweenPoints(*CurrentDocument()) ? "reso=300" : usual;
}

// A setting for those who say nothing.
template <class Act> FileOutcome With(const std::string& name, const std::string& value, Act act) {
    const Settings given = GivenSettings();
    Settings more = given;
    more.emplace_back(name, value);
    GiveSettings(more);
    const FileOutcome outcome = act();
    GiveSettings(given);
    return outcome;
}
FileOutcome ReadWith(const std::string& name, const std::string& value, const std::string& path,
                     FileOutcome (*read)(const std::string&)) {
    return With(name, value, [&] { return read(path); });
}

// Which pictures of a file that holds several are read when the user gives no range: all of them, or the
// first one, and then he is told how he gets another.
struct WantedPictures {
    const char* another = nullptr; // of the first one alone
};
constexpr WantedPictures kAllPictures{}, kFirstPicture{"the settings From=2 and To=2 take the second"},
    kPictureOfPage{"--set page=2 takes the second, and page=all writes a file for each"};

FileOutcome ReadPictures(const std::string& path, FileOutcome (*read)(const std::string&),
                         WantedPictures wanted) {
    if (!wanted.another || IsSettingGiven("From") || IsSettingGiven("To")) return read(path);
    const size_t knownBefore = KnownSettings().size();
    const FileOutcome outcome = ReadWith("To", "1", path, read);
    const auto isRange = [](const KnownSetting& setting) { return setting.name == "To"; };
    if (outcome.Succeeded() &&
        std::any_of(KnownSettings().begin() + ptrdiff_t(knownBefore), KnownSettings().end(), isRange))
        host->ShowNotice(("Only the first picture of " + path + " is read; " + wanted.another + ".").c_str(),
                         "OK");
    return outcome;
}

// Answers a dialog's question for those who make none of its choices.
FileOutcome ReadWithAnswer(std::initializer_list<const char*> choices, const char* answer,
                           const std::string& path, FileOutcome (*read)(const std::string&)) {
    return std::ranges::any_of(choices, IsSettingGiven) ? read(path) : ReadWith(answer, "yes", path, read);
}

// Who opens an EPSF file wants its drawing, not the file as one object.
FileOutcome OpenDrawing(const std::string& path) {
    return ReadWithAnswer(
        {"Create EPSF Object", "Create Orvane Objects", "Place EPSF Reference", "304", "305", "306"},
        "Create Orvane Objects", path, OpenFile);
}

// Who wants to see a Photoshop file wants what its program showed: effects and all, and no paths.
template <FileOutcome (*read)(const std::string&)> FileOutcome OpenWithoutPaths(const std::string& path) {
    return ReadWithAnswer({"Load only clipping path", "Load all", "Ignore paths", "104", "105", "106"},
                          "Ignore paths", path, read);
}
template <FileOutcome (*read)(const std::string&)> FileOutcome OpenLook(const std::string& path) {
    return ReadWithAnswer({"Load into separate Orvane objects", "Load into separate Orvane layers",
                           "Load merged result", "100", "103", "101"},
                          "Load merged result", path, OpenWithoutPaths<read>);
}

bool IsPictureFormat(const std::string& path) {
    const auto format = FindFormat(path);
    return format != ExportFormats().end() && !OptionValue(format->options, "imgm").empty();
}

// What comes by standard input, in a file of its own while this lives. Its kind shows in its bytes.
class KeptInput {
public:
    KeptInput() {
        const std::string name = MakePassingFolder(TemporaryFolder());
        if (name.empty())
            throw Failure("The folder " + TemporaryFolder() + " can't be written: " + std::strerror(errno) +
                          ".");
        folder = name;
        HideInAlerts(name + "/");
        std::ofstream file(Path(), std::ios::binary);
        if (std::cin.peek() != EOF) file << std::cin.rdbuf();
        if (file.flush()) return;
        Remove();
        throw Failure("What standard input brings doesn't fit into " + TemporaryFolder() + ".");
    }
    ~KeptInput() { Remove(); }
    KeptInput(const KeptInput&) = delete;
    KeptInput& operator=(const KeptInput&) = delete;

    std::string Path() const { return folder / "standard input"; }

private:
    void Remove() const {
        std::error_code error;
        fs::remove_all(folder, error);
    }

    fs::path folder;
};

void Read(const std::string& path, FileOutcome (*read)(const std::string&), WantedPictures pictures) {
    StopIfAsked();
    if (path == kStandardStream) {
        const KeptInput input;
        return Read(input.Path(), read, pictures);
    }
    std::error_code error;
    const fs::file_status status = fs::status(path, error);
    if (status.type() == fs::file_type::not_found) throw Failure("There is no file " + path + ".");
    CheckIsNoFolder(path);
    if (error || access(path.c_str(), R_OK) != 0)
        throw Failure("The file " + path + " can't be read: " + std::strerror(errno) + ".");
    if (!fs::is_regular_file(status)) throw Failure(path + " is a device or a pipe, not a file.");

    const AlertsAbout about(path);
    const FileOutcome outcome = ReadPictures(path, read, pictures);
    if (outcome.result == kFileNotRecognised && outcome.message.empty()) {
        const std::vector<FileFormatRecord> formats = ReadFormats();
        if (std::ranges::any_of(formats, [&](const auto& format) { return FitsName(format, path); }))
            throw Failure("The file " + path + " is damaged or not of the kind that its name says.");
        throw Failure("No module reads files like " + fs::path(path).filename().string() + "; " +
                      ProgramName() + " list formats shows what they read.");
    }
    Check(outcome, "read the file " + path,
          "The file " + path + " is damaged or of a kind that no module reads.");
}
} // namespace

void CheckIsNoFolder(const std::string& path) {
    std::error_code error;
    if (fs::is_directory(path, error))
        throw Failure(path + " is a folder; name its files, such as " + (fs::path(path) / "*").string() +
                      ".");
}

static bool ShowsPage(const std::string& target) {
    return IsPictureFormat(target) || FitsPatterns("*.eps;*.pdf;*.htm;*.html", target);
}

static WantedPictures PicturesFor(const std::string& target) {
    if (target.empty()) return kFirstPicture;
    return HoldsAllPages(target) || IsSettingGiven("page") ? kAllPictures : kPictureOfPage;
}

// Words are smooth in every picture, shapes only if that is wanted, which in animations it mostly isn't.
static bool AreShapesSmooth(const std::string& target) {
    constexpr std::string_view kStart = "anti"; // antialias, or Antialiasing in the dialog
    for (const auto& [name, value] : GivenSettings())
        if (strncasecmp(name.c_str(), kStart.data(), kStart.size()) == 0) return value == "yes";
    return !HoldsAllPages(target);
}

// Who gets a picture wants the page as it is, and the document is given up.
static int32_t PageForPicture(const std::string& target) {
    if (!IsPictureFormat(target) || !AreShapesSmooth(target)) return ReadingSuite::kNoPage;
    if (!IsSettingGiven("page")) return HoldsAllPages(target) ? ReadingSuite::kAllPages : 1;
    const std::string& page = *TakeSetting("page");
    return page == "all" ? ReadingSuite::kAllPages : std::atoi(page.c_str());
}

void Open(const std::string& path, const std::string& target) {
    const ReadingForPicture reading(PageForPicture(target));
    Read(path,
         FitsPatterns("*.eps", target) ? OpenLook<OpenFile>
         : ShowsPage(target)           ? OpenLook<OpenDrawing>
                                       : OpenDrawing,
         PicturesFor(target));
}

void OpenWhole(const std::string& path) {
    Read(path, OpenDrawing, kAllPictures);
}

void OpenForCommand(const std::string& path, const std::string& target) {
    Read(path, ShowsPage(target) ? OpenLook<OpenDrawing> : OpenDrawing, PicturesFor(target));
}

void Place(const std::string& path) {
    Read(path, PlaceFile, kFirstPicture);
}

// A device or a pipe.
static bool IsStream(const std::string& path) {
    std::error_code error;
    return path == kStandardStream || fs::is_other(path, error);
}

// With the ending that tells the format.
static std::string NameOfTarget(const std::string& path) {
    return IsStream(path) && !TargetKind().empty() ? "output" + TargetKind()
                                                   : fs::path(path).filename().string();
}

void CheckTarget(const std::string& path) {
    if (IsStream(path) && NameOfTarget(path).find('.') == std::string::npos)
        throw Failure("Say in which format to write, such as --to png.");
    const fs::path ending = fs::path(path).extension();
    if (!IsStream(path) && !TargetKind().empty() && ending != TargetKind())
        throw Failure(ending.empty() ? "Name the file " + path + TargetKind() + ", or a folder " + path + "/."
                                     : "The name of " + path + " says what to write, not --to.");
    CheckPlace(path);
    if (FindFormat(NameOfTarget(path)) == ExportFormats().end())
        throw Failure("No module writes files like " + (IsStream(path) ? NameOfTarget(path) : path) + "; " +
                      ProgramName() + " list formats shows what they write.");
}

void Write(const std::string& path, const std::string& name, bool byDialog) {
    std::string problem;
    const ExportScope scope = GivenScope(path, problem);
    if (!problem.empty()) throw Failure(FromHostText(problem));
    // What the dialogs so far didn't take may be the format's. Who says nothing gets what the format has for
    // scripts: its dialog may begin with less, such as drawings without their line widths.
    std::string options;
    for (const auto& [name, value] : UnknownSettings()) options += ScriptKeyOf(name) + "=" + value + ",";
    if (!OptionValue(options, "reso").empty() && !OptionValue(options, "width").empty())
        throw Failure("Either width or resolution says how large the picture is, not both.");
    if (const auto format = FindFormat(path); !GoesByDialog(*format) && !(byDialog && options.empty()))
        options.empty() ? SetScriptOptions(format->extension, UsualOptions(*format))
                        : SetScriptOptions("", options);
    const auto save = [&] { return SaveFile(path, scope); };
    // The dialog begins with the screen's. Its pictures aren't packed, so they get no more than they need.
    const char* const kResolution = "Resolution (DPI)";
    constexpr double kNearlyMiddle = 151;
    const bool isForPrinter = FitsPatterns("*.ai", path) && !byDialog && !IsSettingGiven(kResolution) &&
                              !IsSettingGiven("312") && IsForPrinter();
    const char* const enough = FinestResolutionIn(*CurrentDocument()) > kNearlyMiddle ? "300" : "150";
    const FileOutcome outcome = isForPrinter ? With(kResolution, enough, save) : save();
    ForgetScriptOptions(); // they are for this file alone
    Check(outcome, "write the file " + name, "The file " + name + " can't be written.");
}

// Ready to be put in its place.
static std::unique_ptr<StagedFile> Stage(const std::string& path, bool byDialog) {
    StopIfAsked();
    if (HasFailureBeenShown()) throw ReportedFailure();
    const AlertsAbout about(path);
    if (HoldsAllPages(path + TargetKind()) && HasSmallerPictures(*CurrentDocument()))
        host->ShowNotice("All pages get the size of the largest picture; page=all writes a file for each.",
                         "OK");
    auto file = std::make_unique<StagedFile>(path, NameOfTarget(path));
    Write(file->Path(), path, byDialog);
    CheckSettings();
    StopIfAsked(); // also when the export was past its last question
    return file;
}

void Save(const std::string& path, bool byDialog, const LastLook& look) {
    const auto file = Stage(path, byDialog);
    look();
    file->PutInPlace();
}

// There is no picture of nothing, but the other pages have theirs.
static bool IsLeftOut(const PageFile& file, bool isAmongOthers) {
    if (!isAmongOthers || !IsPictureFormat(file.target + TargetKind()) || !IsPageEmpty()) return false;
    const AlertsAbout about(file.target);
    host->ShowNotice(("Page " + std::to_string(file.page) + " is empty, so there is no file of it.").c_str(),
                     "OK");
    return true;
}

// Who works on files can't select anything, unless a command does: then all that shows is meant.
static void SelectFor(const PageFile& file) {
    const std::vector<ObjectRef> onPage = PageObjects();
    const auto isSelected = [](ObjectRef object) { return host->IsMemberOf(kSelection, object); };
    if (IsSettingGiven("scope") && std::ranges::none_of(onPage, isSelected)) SelectAllFor(file);
}

void SavePages(const std::string& path) {
    SavePages(path, SelectFor, [] {});
}

void SavePages(const std::string& path, const PageWork& prepare, const LastLook& look) {
    std::vector<std::unique_ptr<StagedFile>> files;
    const std::vector<PageFile> pages = PageFilesFor(path);
    const std::vector<KnownSetting> known = KnownSettings();
    for (const PageFile& file : pages) {
        // What the first page asked for is there for all of them.
        const std::vector<KnownSetting> before = ExchangeKnownSettings(known);
        const PageOfFile page(file);
        prepare(file);
        const bool isLastHope = files.empty() && &file == &pages.back();
        if (IsLeftOut(file, pages.size() > 1 && !isLastHope))
            ExchangeKnownSettings(before); // it asked for nothing
        else
            files.push_back(Stage(file.target, false));
    }
    look();
    for (const auto& file : files) file->PutInPlace();
}

void CheckSettings() {
    if (!ScriptProblems().empty()) throw Failure(ScriptProblems().front());
    if (HasFailureBeenShown()) throw ReportedFailure();
    if (WasDialogCanceled()) throw Failure("Cancelled.");
    if (const std::string why = WhySettingsAreUnfit(); !why.empty()) throw Failure(why);
    if (UnknownSettings().empty()) return;
    std::string known;
    for (const std::string& name : OfferedSettings()) known += (known.empty() ? " " : ", ") + name;
    throw Failure("There is no setting \"" + UnknownSettings().front().first + "\" here" +
                  (known.empty() ? "." : "; there are:" + known + "."));
}

// "convert *.jpg" names two files where a folder has two, and means another thing.
static void CheckIsMeant(const fs::path& input, const fs::path& target) {
    std::error_code error;
    if (GivenSettings().empty() && fs::is_regular_file(target, error) &&
        input.extension() == target.extension())
        throw Failure(target.string() + " is there already, and of the same kind as " + input.string() +
                      ". To convert both, name a folder after them, such as results/; to replace " +
                      target.filename().string() + ", add --set replace=yes.");
}

void Convert(const Words& words) {
    if (words.size() == 2) CheckIsMeant(words[0], words[1]);
    DoEach(words, [](const FileJob& job) {
        Open(job.input, job.target + TargetKind());
        SavePages(job.target);
    });
}
