// For the completion of a command line by the shell, which shows what fits the letters that are there
// already.
#include "Platform/Host/Ground/HostText.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Program/Names.h"
#include "Program/Pictures.h"
#include "Program/Program.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <sstream>

namespace {
void PrintFilters() {
    for (const PropertyList* filter : AllFilters()) std::puts(filter->PlainName().c_str());
}

// Their last names do, too.
void PrintCommands() {
    for (const NamedCommand& command : AllCommands()) {
        const std::string path = FromHostText(command.path);
        std::printf("%s\n%s\n", path.c_str(), path.c_str() + path.rfind("> ") + 2);
    }
}

// By the endings of their files: "*.GIF;*.JPG".
void PrintFormats() {
    for (const FileFormatRecord& format : ExportFormats()) {
        if (format.secondName[0]) continue; // a library is missing
        std::istringstream patterns(format.filePattern);
        for (std::string pattern; std::getline(patterns, pattern, ';');) {
            std::ranges::transform(pattern, pattern.begin(),
                                   [](char letter) { return std::tolower(letter); });
            if (FitsName(format, pattern)) std::puts(pattern.substr(pattern.find('.') + 1).c_str());
        }
    }
}

// Of a filter, or of what the command's last file is written as.
void PrintSettings(const Words& words) {
    if (words[0] == "filter" && words.size() > 1) {
        for (const FilterParameterInfo& setting : SettingsOf(FilterOfName(words[1])))
            std::printf("%s=\n", setting.name);
        return;
    }
    const auto option =
        std::ranges::find_if(words, [](const std::string& word) { return word.starts_with("--"); });
    if (option - words.begin() < 2) return; // nothing is named yet
    LearnSettings(words[0] == "command" || words[0] == "dialog" ? words[1] : *(option - 1),
                  [](const std::string&) {});
    for (const std::string& name : OfferedSettings()) std::printf("%s=\n", FromHostText(name).c_str());
}
} // namespace

// Where nothing is printed, the shell offers files.
void CompleteWords(const Words& words) {
    const std::string& before = words[words.size() - 2];
    if (before == "--to") return PrintFormats();
    if (before == "--set") return PrintSettings(words);
    if (words.back().starts_with("-")) return void(std::puts("--set\n--to\n--cancel"));
    if (words.size() != 2) return;
    if (before == "filter") PrintFilters();
    if (before == "command" || before == "dialog") PrintCommands();
    if (before == "dialog") PrintFilters();
    if (before == "list") std::puts("modules\nformats\nfilters\ncommands\ntools\nfonts\nsettings");
}
