#include "Core/API/FilterParameters.h"
#include "Platform/Host/Export/Formats.h"
#include "Platform/Host/Menus/Menus.h"
#include "Platform/Host/Tables.h"
#include "Platform/Host/Tools/Modules.h"
#include "Platform/Host/Tools/PropertyLists.h"
#include "Program/Pictures.h"
#include "Program/Program.h"

#include <algorithm>
#include <cstdio>
#include <span>

namespace {
void ListModules(const std::string&) {
    for (const int16_t module : LoadedModules()) {
        const OwnerCode code = ModuleCode(module);
        std::printf("%c%c%c%c  %s\n", char(code >> 24), char(code >> 16), char(code >> 8), char(code),
                    ModuleName(module).c_str());
    }
}

void ListFormats(const std::string&) {
    const std::vector<FileFormatRecord> reads = ReadFormats();
    const auto& writes = ExportFormats();
    const auto print = [](const FileFormatRecord& format, const char* use) {
        std::printf("%-12s %.64s\n", use, format.displayName);
    };
    const auto isIn = [](const std::vector<FileFormatRecord>& formats, const FileFormatRecord& format) {
        const std::string name = std::string("name.") + format.extension;
        return std::ranges::any_of(formats, [&](const auto& each) { return FitsName(each, name); });
    };
    for (const FileFormatRecord& format : reads) print(format, isIn(writes, format) ? "read, write" : "read");
    for (const FileFormatRecord& format : writes)
        if (!isIn(reads, format)) print(format, "write");
}

void PrintValues(const FilterParameterInfo& setting) {
    if (!setting.choices) {
        std::printf("%.10g to %.10g\n", setting.minimum, setting.maximum);
        return;
    }
    std::string choices = setting.choices;
    for (size_t gap; (gap = choices.find(",-,")) != std::string::npos;) choices.erase(gap, 2);
    std::printf("%s\n", choices.c_str());
}

// The settings "black-1", "black-2" and so on of a filter are shown in one line.
std::string Series(const std::string& name) {
    const size_t number = name.find_last_not_of("0123456789") + 1;
    return name.substr(0, number);
}

void ListSettings(const PropertyList& filter) {
    FilterParameterList list{filter.id, nullptr, 0};
    host->CallTool(filter.toolIndex, nullptr, kMsgListFilterParameters, &list);
    std::vector<std::vector<const FilterParameterInfo*>> lines;
    for (const FilterParameterInfo& setting : std::span(list.parameters, size_t(list.count))) {
        const auto line = std::ranges::find_if(
            lines, [&](const auto& each) { return Series(each[0]->name) == Series(setting.name); });
        (line == lines.end() ? lines.emplace_back() : *line).push_back(&setting);
    }
    for (const auto& line : lines) {
        std::printf("  %s", line[0]->name);
        if (line.size() > 1) std::printf(", %s ... %s", line[1]->name, line.back()->name);
        std::printf(" = ");
        PrintValues(*line[0]);
    }
}

void ListFilters(const std::string& name) {
    if (!name.empty()) {
        const PropertyList& filter = *FindPropertyList(FilterOfName(name));
        std::printf("%s: %s\n", filter.PlainName().c_str(), filter.help.c_str());
        return ListSettings(filter);
    }
    for (const PropertyList* filter : AllFilters())
        std::printf("%-24s %s\n", filter->PlainName().c_str(), filter->help.c_str());
}

void ListCommands(const std::string&) {
    for (const MenuRef command : MenuCommands()) {
        const MenuItem& item = *FindMenu(command);
        const std::string place = FindMenu(item.parent)->PlainText() + " > ";
        std::printf("%-40s %s\n", (place + item.PlainText()).c_str(),
                    ModuleName(host->FindToolIndex(item.owner)).c_str());
    }
}

const struct {
    const char* name;
    void (*print)(const std::string& name);
} kLists[] = {
    {"modules", ListModules},
    {"formats", ListFormats},
    {"filters", ListFilters},
    {"commands", ListCommands},
};
} // namespace

void List(const Arguments& arguments) {
    for (const auto& list : kLists)
        if (arguments.words[0] == list.name)
            return list.print(arguments.words.size() > 1 ? arguments.words[1] : "");
    throw Failure("It is: orvane list modules, formats, filters or commands.");
}
