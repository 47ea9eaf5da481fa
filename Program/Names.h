// Tools and menu commands by the names that the user gives them. A name that fits none, or several, is a
// Failure.
#pragma once

#include "Core/API/Types.h"

#include <string>
#include <vector>

struct NamedTool {
    ListenerRef tool;
    std::string name, group;
    std::string id; // the module's file and the number of the tool's picture: "Knife:1816"
};
std::vector<NamedTool> AllTools();
std::string ToolHelp(const NamedTool& tool); // what the status line asks for while the pointer rests on it

// By its id, the number in that, its name, or a part of its name.
ListenerRef ToolOfName(const std::string& name);

struct NamedCommand {
    std::string path; // "Edit > Cut"
    MenuRef item;

    bool Choose() const; // false when it is dimmed
};
std::vector<NamedCommand> AllCommands();

// By its place in the menus, or the end of that. A menu of that name opens when it is chosen.
NamedCommand CommandOfName(const std::string& name);
