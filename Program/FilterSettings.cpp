#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"
#include "Program/Pictures.h"
#include "Program/Program.h"

#include <algorithm>
#include <span>
#include <sstream>

namespace {
std::string Values(const FilterParameterInfo& setting) {
    std::ostringstream numbers;
    numbers.precision(10);
    numbers << setting.minimum << " to " << setting.maximum;
    if (!setting.choices) return numbers.str();
    std::string choices = setting.choices;
    for (size_t gap; (gap = choices.find(",-,")) != std::string::npos;) choices.erase(gap, 2);
    return choices;
}

// The settings "black-1", "black-2" and so on of a filter are shown as one.
std::string Series(const std::string& name) {
    return name.substr(0, name.find_last_not_of("0123456789") + 1);
}

FilterParameterList ParametersOf(PluginRef filter) {
    const PropertyList& found = *FindPropertyList(filter);
    FilterParameterList list{found.id, nullptr, 0, nullptr};
    host->CallTool(found.toolIndex, nullptr, kMsgListFilterParameters, &list);
    return list;
}
} // namespace

std::vector<FilterParameterInfo> SettingsOf(PluginRef filter) {
    const FilterParameterList list = ParametersOf(filter);
    return {list.parameters, list.parameters + list.count};
}

std::string NoteOnSettings(PluginRef filter) {
    const char* const note = ParametersOf(filter).note;
    return note ? note : "";
}

void CheckValue(PluginRef filter, const FilterParameterInfo& setting, const std::string& value) {
    const PropertyList& found = *FindPropertyList(filter);
    FilterParameterChange change{found.id, nullptr, setting.name, value.c_str(), kBadParameter};
    host->CallTool(found.toolIndex, nullptr, kMsgSetFilterParameter, &change);
    if (change.parameters) host->DisposeBlock(change.parameters);
    if (change.status == kBadParameter)
        throw Failure(std::string(setting.name) + " can't be \"" + value + "\": it takes " + Values(setting) +
                      ".");
}

std::vector<std::string> DescribeSettings(PluginRef filter) {
    const std::vector<FilterParameterInfo> settings = SettingsOf(filter);
    std::vector<std::vector<const FilterParameterInfo*>> lines;
    for (const FilterParameterInfo& setting : settings) {
        const auto line = std::ranges::find_if(
            lines, [&](const auto& each) { return Series(each[0]->name) == Series(setting.name); });
        (line == lines.end() ? lines.emplace_back() : *line).push_back(&setting);
    }
    std::vector<std::string> texts;
    for (const auto& line : lines) {
        std::string text = line[0]->name;
        if (line.size() > 1) text += std::string(", ") + line[1]->name + " ... " + line.back()->name;
        texts.push_back(text + " = " + Values(*line[0]));
    }
    return texts;
}
