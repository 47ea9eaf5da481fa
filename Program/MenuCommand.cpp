#include "Program/MenuCommand.h"

#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Ground/Files/FileChoices.h"
#include "Platform/Host/Ground/State.h"
#include "Program/Program.h"
#include "Program/WindowPicture.h"

namespace {
// Commands for pictures want one to be painted on.
bool ChooseInPaintMode(const NamedCommand& command) {
    for (const ObjectRef object : DocumentObjects()) {
        if (!StartPainting(object)) continue;
        const bool isDone = command.Choose();
        StopPainting();
        return isDone;
    }
    return false;
}

void ChooseOrFail(const std::string& path, const NamedCommand& command) {
    if (!ChooseOn(path, command)) throw Failure(command.path + " can't be used on " + path + ".");
}
} // namespace

bool ChooseOn(const std::string& path, const NamedCommand& command) {
    Open(path);
    SelectObjects(DocumentObjects());
    return command.Choose() || ChooseInPaintMode(command);
}

void RunMenuCommand(const Words& words) {
    const NamedCommand command = CommandOfName(words[0]);
    CheckTarget(words[2]);
    FileChoices& files = State<FileChoices>();
    for (size_t i = 3; i < words.size(); ++i) files.answers.push_back({{words[i]}});
    ChooseOrFail(words[1], command);
    if (files.areMissing) throw Failure(command.path + " asks for a file: name it after " + words[2] + ".");
    Save(words[2]);
}

void ShowDialog(const Words& words) {
    const NamedCommand command = CommandOfName(words[0]);
    CheckTarget(words[2]);
    const WindowPicture window(words[2]);
    ChooseOrFail(words[1], command);
    CheckSettings(); // a dialog that takes none of them is gone already
    window.Check(command.path);
}
