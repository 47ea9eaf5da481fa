// GIF and JPEG share one export format, whose dialog asks which is meant; and a GIF may be still or animated.
#pragma once

#include "Core/API/Export.h"
#include "Platform/Windows/User/Person.h"

#include <string>

// The format that writes a file: the first that its name fits, or the one that the setting "Format" asks for
// where the name leaves a choice. Null, with the reason, when there is none.
const FileFormatRecord* ChooseExportFormat(const std::string& path, std::string& problem);

// While it lives, a dialog that offers GIF and JPEG is set to the one that the file's name says before
// anything else is done in it.
class FormatByName {
public:
    explicit FormatByName(const std::string& path);
    ~FormatByName();
    FormatByName(const FormatByName&) = delete;
    FormatByName& operator=(const FormatByName&) = delete;

private:
    std::string entry; // empty once it is chosen
    person::Reaction user;
};
