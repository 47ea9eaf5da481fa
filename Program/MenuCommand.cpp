#include "Program/MenuCommand.h"

#include "Platform/Host/Desk/Commands/Commands.h"
#include "Platform/Host/Desk/Commands/Reach.h"
#include "Platform/Host/Desk/Dialogs/Script.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Host/Output/Export/WebFormats.h"
#include "Program/ManyFiles.h"
#include "Program/Misspellings.h"
#include "Program/Pictures.h"
#include "Program/Program.h"
#include "Program/WindowPicture.h"

#include <cstdio>

namespace {
// Commands for pictures want one to be painted on.
bool ChooseInPaintMode(const std::string& path, const NamedCommand& command) {
    const PluginRef filter = FindMenu(command.item)->filter;
    for (const ObjectRef object : DocumentObjects()) {
        if (filter && PaintImageOf(object)) GiveSuitableMode(filter, object, path);
        if (!StartPainting(object)) continue;
        // Some want selected pixels.
        const bool isDone =
            command.Choose() || (CommandOfName("Edit > Select All").Choose() && command.Choose());
        StopPainting();
        return isDone;
    }
    return false;
}

void ChooseOrFail(const std::string& path, const NamedCommand& command) {
    if (!ChooseOnAll(path, command)) throw Failure(command.path + " can't be used on " + path + ".");
}
} // namespace

bool ChooseOnAll(const std::string& path, const NamedCommand& command) {
    SelectObjects(DocumentObjects());
    return command.Choose() || ChooseInPaintMode(path, command);
}

static void ChangeFile(const NamedCommand& command, const FileJob& job) {
    FileChoices& files = State<FileChoices>();
    OpenForCommand(job.input, job.target + TargetKind());
    State<WholeFiles>().areChanged = true;
    bool hasResult = !files.answers.empty();
    {
        const Misspellings list;
        const FormatByName format(files.answers.empty() ? "" : files.answers.front().paths[0]);
        ChooseOrFail(job.input, command);
        hasResult = hasResult || list.HasFound();
    }
    if (files.areMissing) throw Failure(command.path + " asks for a file: name it after " + job.target + ".");
    if (!files.answers.empty())
        throw Failure(command.path + " doesn't ask for the file " + files.answers.front().paths[0] +
                      ". To work on several files, name a folder last, such as results/.");
    if (UndoText().empty() && !hasResult && !HasFailureBeenShown() && ScriptProblems().empty())
        std::fprintf(stderr, "%s changed nothing in %s.\n", command.path.c_str(), job.input.c_str());
    SavePages(job.target);
}

void RunMenuCommand(const Words& words) {
    const NamedCommand command = CommandOfName(words[0]);
    Words files(words.begin() + 1, words.end());
    if (!MeansFolder(files.back())) {
        for (size_t i = 2; i < files.size(); ++i) State<FileChoices>().answers.push_back({{files[i]}});
        files.resize(2);
    }
    // Some commands switch something on or off that the next file would find so.
    DoEach(
        files, [&](const FileJob& job) { ChangeFile(command, job); }, Traces::kAny);
}

void ShowDialog(const Words& words) {
    const NamedCommand command = CommandOfName(words[0]);
    CheckTarget(words[2]);
    OpenForCommand(words[1], words[2]); // the windows that this may bring are no part of the command
    host->GetDocumentWindow();          // opens the document's window, if nobody has looked at it yet
    WindowPicture window(words[2]);
    ChooseOrFail(words[1], command);
    window.TakePalette();
    CheckSettings(); // a dialog that takes none of them is gone already
    window.PutInPlace(command.path);
}
