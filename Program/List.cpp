#include "Core/API/FilterParameters.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/HostText.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Program/Names.h"
#include "Program/Pictures.h"
#include "Program/Program.h"

#include <algorithm>
#include <cstdio>

namespace {
void ListModules(const std::string&) {
    for (const int16_t module : LoadedModules()) {
        const OwnerCode code = ModuleCode(module);
        std::printf("%c%c%c%c  %-16s %s\n", char(code >> 24), char(code >> 16), char(code >> 8), char(code),
                    ModuleFile(module).c_str(), ModuleName(module).c_str());
    }
}

void ListFormats(const std::string&) {
    const std::vector<FileFormatRecord> reads = ReadFormats();
    const auto& writes = ExportFormats();
    const auto print = [](const FileFormatRecord& format, const char* use) {
        const std::string name = format.displayName;
        const bool hasEndings = name.find("*.") != std::string::npos;
        std::printf("%-12s %s\n", use,
                    (name + (hasEndings ? "" : std::string(" (") + format.filePattern + ")")).c_str());
    };
    const auto isIn = [](const std::vector<FileFormatRecord>& formats, const FileFormatRecord& format) {
        const std::string name = std::string("name.") + format.extension;
        return std::ranges::any_of(formats, [&](const auto& each) { return FitsName(each, name); });
    };
    for (const FileFormatRecord& format : reads) print(format, isIn(writes, format) ? "read, write" : "read");
    for (const FileFormatRecord& format : writes)
        if (!isIn(reads, format) && !format.secondName[0]) print(format, "write");
}

void ListFilters(const std::string& name) {
    if (name.empty()) {
        for (const PropertyList* filter : AllFilters())
            std::printf("%-24s %s\n", filter->PlainName().c_str(), filter->help.c_str());
        return;
    }
    const PluginRef reference = FilterOfName(name);
    const PropertyList& filter = *FindPropertyList(reference);
    std::printf("%s: %s\n", filter.PlainName().c_str(), filter.help.c_str());
    for (const std::string& setting : DescribeSettings(reference)) std::printf("  %s\n", setting.c_str());
    const std::string note = NoteOnSettings(reference);
    if (!note.empty()) std::puts(note.c_str());
}

void ListCommands(const std::string&) {
    for (const auto& [path, item] : AllCommands()) {
        const std::string name = FromHostText(path);
        if (const OwnerCode owner = FindMenu(item)->owner)
            std::printf("%-45s %-15s %s\n", name.c_str(), ModuleFile(host->FindToolIndex(owner)).c_str(),
                        FromHostText(MenuHelp(item)).c_str());
        else
            std::puts(name.c_str());
    }
}

void ListFonts(const std::string&) {
    for (const NamedFont& face : InstalledFaces()) std::puts(FromHostText(face.name).c_str());
}

void ListTools(const std::string& name) {
    if (!name.empty()) return ListToolOptions(name);
    for (const NamedTool& tool : AllTools())
        std::printf("%-40s %-16s %-18s %s\n", FromHostText(tool.name).c_str(),
                    FromHostText(tool.group).c_str(), tool.id.c_str(), FromHostText(ToolHelp(tool)).c_str());
}

const struct {
    const char* name;
    void (*print)(const std::string& name);
    bool takesName = false;
} kLists[] = {
    {"modules", ListModules},         {"formats", ListFormats},   {"filters", ListFilters, true},
    {"commands", ListCommands},       {"tools", ListTools, true}, {"fonts", ListFonts},
    {"settings", ListSettings, true},
};
} // namespace

void List(const Words& words) {
    for (const auto& list : kLists) {
        if (words[0] != list.name) continue;
        if (words.size() > 1 && !list.takesName)
            throw Failure("It is: " + ProgramName() + " list " + words[0] + ", without " + words[1] + ".");
        return list.print(words.size() > 1 ? words[1] : "");
    }
    throw Failure("It is: " + ProgramName() +
                  " list modules, formats, filters, commands, tools, fonts or settings.");
}
