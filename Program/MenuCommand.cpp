#include "Program/MenuCommand.h"

#include "Platform/Host/Files/FileChoices.h"
#include "Platform/Host/Menus/Menus.h"
#include "Platform/Host/Objects/Model.h"
#include "Platform/Host/Paint/PaintMode.h"
#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"
#include "Platform/Host/Views/Images.h"
#include "Program/Program.h"
#include "Program/WindowPicture.h"

#include <strings.h>

namespace {
std::string WithoutDots(const std::string& text) {
    return text.substr(0, text.find("..."));
}

std::vector<ObjectRef> AllObjects() {
    std::vector<ObjectRef> objects;
    for (const auto& layer : CurrentDocument()->layers)
        for (const Object& object : layer->objects) objects.push_back(object.reference);
    return objects;
}

// Commands for pictures want one to be painted on.
bool ChooseInPaintMode(MenuRef command) {
    for (const ObjectRef object : AllObjects()) {
        if (!PaintImageOf(object) || !StartPainting(object)) continue;
        const bool isDone = ChooseMenuCommand(command);
        StopPainting();
        return isDone;
    }
    return false;
}

void ChooseOrFail(const std::string& path, MenuRef command) {
    if (!ChooseOn(path, command)) throw Failure(MenuPath(command) + " can't be used on " + path + ".");
}
} // namespace

// By its place in the menus, or by its own text when no other command has the same.
MenuRef CommandOfName(const std::string& name) {
    std::vector<MenuRef> found;
    for (const MenuRef command : MenuCommands())
        for (const std::string& text : {MenuPath(command), FindMenu(command)->PlainText()})
            if (strcasecmp(WithoutDots(text).c_str(), WithoutDots(name).c_str()) == 0)
                found.push_back(command);
    if (found.empty())
        throw Failure("There is no command \"" + name + "\"; " + ProgramName() +
                      " list commands names them.");
    if (found.size() > 1)
        throw Failure("There are several commands \"" + name + "\"; one is \"" + MenuPath(found[0]) + "\".");
    return found[0];
}

bool ChooseOn(const std::string& path, MenuRef command) {
    Open(path);
    for (const ObjectRef object : AllObjects()) host->AddToSelection(object);
    return ChooseMenuCommand(command) || ChooseInPaintMode(command);
}

void RunMenuCommand(const Words& words) {
    const MenuRef command = CommandOfName(words[0]);
    CheckTarget(words[2]);
    FileChoices& files = State<FileChoices>();
    for (size_t i = 3; i < words.size(); ++i) files.answers.push_back({{words[i]}});
    ChooseOrFail(words[1], command);
    if (files.areMissing)
        throw Failure(MenuPath(command) + " asks for a file: name it after " + words[2] + ".");
    Save(words[2]);
}

void ShowDialog(const Words& words) {
    const MenuRef command = CommandOfName(words[0]);
    CheckTarget(words[2]);
    const WindowPicture window(words[2]);
    ChooseOrFail(words[1], command);
    CheckSettings(); // a dialog that takes none of them is gone already
    window.Check(MenuPath(command));
}
