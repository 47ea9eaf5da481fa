#include "Platform/Host/Application.h"
#include "Platform/Host/Desk/Dialogs/Script.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Preferences/Preferences.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"
#include "Platform/Windows/Kernel/Crashes.h"
#include "Platform/Windows/Kernel/Paths.h"
#include "Program/Program.h"
#include "Program/Scenes/Words.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <new>
#include <sys/resource.h>
#include <unistd.h>

namespace {
constexpr size_t kAnyNumber = 1'000'000;

void Complete(const Words& words);

const Command kCommands[] = {
    {"convert", "IN... OUT", "read a file and write it in the format that OUT's name asks for", 2, kAnyNumber,
     Convert},
    {"filter", "NAME IN... OUT", "change a picture with a filter, such as \"Gaussian Blur\"", 3, kAnyNumber,
     Filter},
    {"command", "NAME IN... OUT [FILE...]",
     "choose a menu command with all objects selected. A folder last takes the results of several files; "
     "else FILEs answer the dialogs that ask for one",
     3, kAnyNumber, RunMenuCommand},
    {"dialog", "NAME IN OUT.png", "save a picture of the dialog that a menu command or filter opens", 3, 3,
     ShowDialog},
    {"sheet", "IN OUT.png", "show in one picture what every filter makes of a photograph", 2, 2, MakeSheet,
     true},
    {"play", "FILE.scene", "do what a scene says, as a person at the screen; - reads standard input", 1, 1,
     PlayScene},
    {"list", "modules|formats|filters|commands|tools|fonts",
     "what there is; `list settings FILE|FORMAT|COMMAND` and `list filters NAME` show what --set takes, "
     "`list tools NAME` a tool's "
     "options",
     1, 2, List},
    {"complete", "WORD...", "what the last word may become; bash-completion asks this", 1, kAnyNumber,
     Complete},
    {"samples", "[FOLDER]", "work on the samples and say where the results are", 0, 1, ShowSamples, true},
};

void Complete(const Words& words) {
    if (words.size() > 1) return CompleteWords(words);
    for (const Command& command : kCommands) std::puts(command.name);
}

void PrintHelp() {
    std::puts("orvane: the tools of the Orvane drawing application on the command line\n");
    for (const Command& command : kCommands)
        std::printf("  %s %s %s\n      %s\n", ProgramName().c_str(), command.name, command.words,
                    command.purpose);
    std::puts(
        "\n  --set NAME=VALUE   a setting of the filter, the file format or a dialog; may be given several "
        "times\n"
        "  --to FORMAT        what to write when OUT is a folder, for one file or many, or - for standard "
        "output;\n"
        "                     IN may be - for standard input\n"
        "  --cancel           cancel the dialogs that open\n"
        "  --version          the program's version\n"
        "  --help             this text\n\nEvery run starts from the defaults, unless ORVANE_SETTINGS names "
        "a folder that keeps\npreferences, added words, brushes and styles.\nCtrl-C stops "
        "within a second or two; a file that was being written is left as it was before.");
}

const Command& FindCommand(std::string_view name) {
    for (const Command& command : kCommands)
        if (name == command.name) return command;
    throw Failure("There is no command \"" + std::string(name) + "\"; --help lists them.");
}

struct Arguments {
    Words words;
    Settings settings{};
    bool cancels = false;
};

Arguments ReadArguments(int count, char** texts) {
    Arguments arguments;
    for (int i = 0; i < count; ++i) {
        const std::string text = texts[i];
        if (text.empty()) throw Failure("One of the names is empty.");
        if (text == "--set") {
            const std::string setting = ++i < count ? texts[i] : "";
            const size_t equals = setting.find('=');
            if (equals == 0 || equals == std::string::npos)
                throw Failure("After --set comes NAME=VALUE, such as --set radius=4.");
            arguments.settings.emplace_back(setting.substr(0, equals), setting.substr(equals + 1));
        } else if (text == "--to") {
            if (++i >= count || !*texts[i]) throw Failure("After --to comes a format, such as --to png.");
            SetTargetKind(texts[i]);
        } else if (text == "--cancel") {
            arguments.cancels = true;
        } else if (text.starts_with("-") && text != "-") {
            std::error_code error;
            const bool isFile = std::filesystem::exists(text, error);
            throw Failure("There is no option " + text +
                          (isFile ? "; ./" + text + " names the file." : "; --help lists them."));
        } else {
            arguments.words.push_back(text);
        }
    }
    return arguments;
}

// Each signal that would end the program makes it stop in order instead. After nohup there is one less.
void CatchSignals() {
    for (const int signal : {SIGINT, SIGTERM, SIGHUP, SIGQUIT, SIGPIPE, SIGALRM, SIGUSR1, SIGUSR2, SIGXCPU})
        if (std::signal(signal, StopProgram) == SIG_IGN && signal == SIGHUP) std::signal(signal, SIG_IGN);
    std::signal(SIGXFSZ, SIG_IGN); // the write fails, and that is reported
    CatchCrashes();
}

// An allocation that would take more than the machine has must fail, so that the program can say so. With the
// sanitizers, memory is counted otherwise.
void LimitMemory() {
#ifndef __SANITIZE_ADDRESS__
    rlimit limit;
    getrlimit(RLIMIT_DATA, &limit);
    constexpr rlim_t kReserved = rlim_t(1) << 32; // by the host's blocks, whether they need it or not
    const rlim_t installed = rlim_t(sysconf(_SC_PHYS_PAGES)) * rlim_t(sysconf(_SC_PAGESIZE));
    limit.rlim_cur = std::min({limit.rlim_cur, limit.rlim_max, kReserved + installed / 4 * 3});
    setrlimit(RLIMIT_DATA, &limit);
#endif
}

// Before any work, since it is written at the end.
void CheckSettingsFolder() {
    if (AreSettingsKept() && access(SettingsFolder().c_str(), W_OK | X_OK) != 0)
        throw Failure("The folder " + SettingsFolder() +
                      " can't be written, which ORVANE_SETTINGS names: " + std::strerror(errno) + ".");
}

void FinishOutput() {
    const bool isWritten = std::fflush(stdout) == 0 && !std::ferror(stdout);
    if (!isWritten && !IsStopAsked()) // a reader that has seen enough stops the program
        throw Failure("The output can't be written.");
}

// What needs no application; false when other things are asked for.
bool PrintAbout(int count, char** texts) {
    const auto isGiven = [&](const std::string& option) {
        return std::count(texts, texts + count, option) > 0;
    };
    if (count == 1 || isGiven("--help") || isGiven("-h"))
        PrintHelp();
    else if (isGiven("--version"))
        std::puts("orvane " ORVANE_VERSION);
    else
        return false;
    FinishOutput();
    return true;
}

void Run(int count, char** texts) {
    const Command& command = FindCommand(texts[0]);
    const Arguments arguments =
        command.run == Complete ? Arguments{{texts + 1, texts + count}} : ReadArguments(count - 1, texts + 1);
    if (arguments.words.size() < command.fewest || arguments.words.size() > command.most)
        throw Failure("It is: " + ProgramName() + " " + command.name + " " + command.words);

    CatchSignals();
    LimitMemory();
    CheckSettingsFolder();
    Application application;
    if (command.startsAfresh) LeavePreferencesAlone();
    const std::function<void()> work =
        command.run == PlayScene ? BeginScene(arguments.words) : [&] { command.run(arguments.words); };
    application.LoadModulesOf(std::filesystem::read_symlink("/proc/self/exe").parent_path());
    RegisterHiddenFilters(); // here are no menus to keep them out of
    GiveSettings(ToHostText(arguments.settings));
    if (arguments.cancels) CancelDialogs();
    work();
    CheckSettings();
    if (!application.Quit()) throw ReportedFailure();
    FinishOutput();
#ifndef __SANITIZE_ADDRESS__ // which looks for leaks at the end
    // All is said and saved, and the system takes the rest back faster than we could give it,
    // but for temporary files.
    std::fflush(nullptr);
    EndAtOnce(0);
#endif
}

// Where standard streams are closed, the files that are opened next would get what is said or read.
void HoldClosedStreams() {
    constexpr int kUseless[] = {O_WRONLY, O_RDONLY, O_RDONLY}; // so that it still fails
    for (int stream = STDIN_FILENO; stream <= STDERR_FILENO; ++stream)
        if (fcntl(stream, F_GETFD) < 0) open("/dev/null", kUseless[stream]);
}
} // namespace

int main(int count, char** texts) {
    HoldClosedStreams();
    try {
        if (!PrintAbout(count, texts)) Run(count - 1, texts + 1);
        return 0;
    } catch (const Failure& failure) {
        alarm(0); // else a slow end of a stopped program says it twice
        std::fprintf(stderr, "%s\n", ForTerminal(failure.what()).c_str());
    } catch (const ReportedFailure&) {
    } catch (const std::bad_alloc&) {
        std::fputs("There isn't enough memory.\n", stderr);
    } catch (const std::filesystem::filesystem_error& error) {
        const std::string path = ForTerminal(error.path1().string());
        std::fprintf(stderr, "orvane can't go on with %s: %s.\n", path.c_str(),
                     error.code().message().c_str());
    } catch (const std::exception& error) {
        std::fprintf(stderr, "orvane can't go on: %s.\n", error.what());
    }
    return StatusOfFailure();
}
