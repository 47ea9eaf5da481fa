// The commands of the orvane program.
#pragma once

#include "Platform/Host/Ground/Settings.h"

#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

// What went wrong, as one sentence for the user.
struct Failure : std::runtime_error {
    using runtime_error::runtime_error;
};

// The same after the user has been told by an alert.
struct ReportedFailure {};

using Words = std::vector<std::string>;

// The name under which the user means standard input or output.
constexpr char kStandardStream[] = "-";

struct Command {
    const char* name;
    const char* words; // as the help shows them
    const char* purpose;
    size_t fewest, most; // words
    void (*run)(const Words& words);
    bool startsAfresh = false; // also when a settings folder is named
};

void Convert(const Words& words);
void Filter(const Words& words);
void RunMenuCommand(const Words& words);
void ShowDialog(const Words& words);
void MakeSheet(const Words& words);
void PlayScene(const Words& words);
// For before the modules are loaded, which may ask something by then: reads a scene and takes the keys that
// it holds and the answers that it gives at its top. What comes back plays the rest.
std::function<void()> BeginScene(const Words& words);
void List(const Words& words);
void ListSettings(const std::string& subject);
void ListToolOptions(const std::string& tool);

// Does the work of a file, format or command on samples, and tells after each part of it what it was;
// KnownSettings has the settings then.
void LearnSettings(const std::string& subject, const std::function<void(const std::string& part)>& heard);
// Those of them that somebody can give a value: not what is for the eye alone, or repeats another one.
std::vector<std::string> OfferedSettings();
void CompleteWords(const Words& words); // a command, and words that may stand behind it
void ShowSamples(const Words& words);

// As the user calls it.
std::string ProgramName();

// The format that --to names, with its dot, for targets whose names tell none; else empty.
const std::string& TargetKind();
void SetTargetKind(const std::string& kind);

// The functions below tell the user by a Failure what is wrong.

// Whether a file can be written at all, so that long work isn't done for nothing.
void CheckTarget(const std::string& path);

// Who names a folder to be read means the files in it.
void CheckIsNoFolder(const std::string& path);

// Reads a file into a new document, and writes the document. What the file is to become decides what is taken
// of it: an EPSF file that becomes another one stays as it is, and one of layers that becomes a picture
// brings how they look together. Of a file with several pictures it gets as many as it holds.
void Open(const std::string& path, const std::string& target = "");
void OpenWhole(const std::string& path); // with all its pictures, each on a page of its own
void OpenForCommand(const std::string& path, const std::string& target); // EPSF files always as drawings
void Place(const std::string& path);                                     // into the current document
// By dialog, a format for which no setting was given asks its questions instead of taking its script options.
// Nothing is put in place when the last look throws.
using LastLook = std::function<void()>;
void Save(
    const std::string& path, bool byDialog = false, const LastLook& look = [] {});

// The same for the pages that the setting "page" names, each in a file of its own. Before a page is written
// it can be prepared; the commands that work on files choose then what the scope "selection" is.
using PageWork = std::function<void(const struct PageFile& file)>;
void SavePages(const std::string& path);
void SavePages(const std::string& path, const PageWork& prepare, const LastLook& look);

// The writing alone, straight into a file that the user knows by another name.
void Write(const std::string& path, const std::string& name, bool byDialog = false);

// Whether all settings found something that takes them, no dialog was cancelled, and no alert told of a
// failure.
void CheckSettings();

// For work that doesn't ask the host whether to go on.
void StopIfAsked();
bool IsStopAsked();
void StopProgram(int signal);
int StatusOfFailure(); // tells a shell whether a signal stopped the program

// A program that is stopped doesn't end while it awaits processes that work for it.
void SetAwaitingOthers(bool isAwaiting);
