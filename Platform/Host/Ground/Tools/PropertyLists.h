// The property lists of filters and paint tools: what they are called, where they stand in the menus, which
// images they work on.
#pragma once

#include "Core/API/Tools.h"

#include <string>
#include <vector>

constexpr OwnerCode kFilterList = FourCC("8BFM");

struct PropertyList {
    int16_t toolIndex = 0; // of the module that has it
    int32_t id = 0;
    OwnerCode kind = 0;
    std::string name;
    std::string category;  // the submenu of the Filter menu
    int32_t menuGroup = 0; // or a group of the host's menus
    int32_t picture = 0;
    int32_t flags = 0;
    std::string help;
    uint16_t modes = 0;
    int16_t undoText = 0, redoText = 0; // of the module's string table

    // Without the dots that a menu shows for a dialog.
    std::string PlainName() const { return name.substr(0, name.find("...")); }

    // Image modes are numbered as in Photoshop files.
    bool Supports(int imageMode) const { return modes >> (15 - imageMode) & 1; }
};

// Null when there is none. Both kinds of references name the same lists.
const PropertyList* FindPropertyList(PropertyListRangeRef reference);
const PropertyList* FindPropertyList(PluginRef reference);

// Called for each filter that a module registers, to put it into the menus.
void TakeNewFilters(void (*take)(PluginRef filter));

// The filters of all loaded modules, in the order of registration.
std::vector<const PropertyList*> AllFilters();

// Adds the filters that their modules serve but keep out of the menus.
void RegisterHiddenFilters();

// The filter of a name, in capitals or not, with or without its dots; 0 when no module has it.
PluginRef FindFilterByName(const std::string& name);

// The entry that the module gives for a property list, null when it has none.
FARPROC GetPluginEntry(const PropertyList& list);
