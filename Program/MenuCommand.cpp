#include "Program/MenuCommand.h"

#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Undo/Undo.h"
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
        const bool isDone = command.Choose();
        StopPainting();
        return isDone;
    }
    return false;
}

// With all that the document holds selected.
bool Choose(const std::string& path, const NamedCommand& command) {
    SelectObjects(DocumentObjects());
    return command.Choose() || ChooseInPaintMode(path, command);
}

void ChooseOrFail(const std::string& path, const NamedCommand& command) {
    if (!Choose(path, command)) throw Failure(command.path + " can't be used on " + path + ".");
}
} // namespace

bool ChooseOn(const std::string& path, const NamedCommand& command) {
    Open(path);
    return Choose(path, command);
}

void RunMenuCommand(const Words& words) {
    const NamedCommand command = CommandOfName(words[0]);
    CheckTarget(words[2]);
    FileChoices& files = State<FileChoices>();
    for (size_t i = 3; i < words.size(); ++i) files.answers.push_back({{words[i]}});
    Open(words[1]);
    bool hasResult = !files.answers.empty();
    {
        const Misspellings list;
        ChooseOrFail(words[1], command);
        hasResult = hasResult || list.HasFound();
    }
    if (files.areMissing) throw Failure(command.path + " asks for a file: name it after " + words[2] + ".");
    if (UndoText().empty() && !hasResult && !HasFailureBeenShown())
        std::fprintf(stderr, "%s changed nothing in %s.\n", command.path.c_str(), words[1].c_str());
    SavePages(words[2]);
}

void ShowDialog(const Words& words) {
    const NamedCommand command = CommandOfName(words[0]);
    CheckTarget(words[2]);
    Open(words[1]);            // the windows that this may bring are no part of the command
    host->GetDocumentWindow(); // opens the document's window, if nobody has looked at it yet
    WindowPicture window(words[2]);
    ChooseOrFail(words[1], command);
    window.TakePalette();
    CheckSettings(); // a dialog that takes none of them is gone already
    window.PutInPlace(command.path);
}
