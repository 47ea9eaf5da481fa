// The files in which filter dialogs save their settings and load them again. Their numbers are big-endian.
#pragma once

#include "Core/API/Types.h"
#include "TOOLPROJ/pixelfx/Frame/Dialog.h"

#include <functional>
#include <span>

struct SettingsFileKind {
    const char* extension; // with its dot; for loading patterns with semicolons between them
    OwnerCode type;        // on a Macintosh
    int32_t description;   // the text "Levels, (*.ALV)"
    int32_t action;        // the text "save the levels settings", for a failure
};

struct SettingsSource {
    StreamRef file;
    int32_t size; // in bytes
    int32_t kind; // which of the kinds the user chose, from 0
};

// For dialogs of any kind: let the user choose a file, once all that was typed is valid, and report a failure
// of the writing or reading. Loading answers whether it succeeded.
void SaveChosenFile(HWND dialog, const SettingsFileKind& kind, const std::function<Status(StreamRef)>& write);
bool LoadChosenFile(HWND dialog, std::span<const SettingsFileKind> kinds,
                    const std::function<Status(const SettingsSource&)>& read);

// Lets the user choose a file and writes it. A failure is reported, and the dialog goes on.
void SaveSettingsFile(FilterDialog& dialog, const SettingsFileKind& kind,
                      Status (*write)(StreamRef file, const FilterRecord& record));

// The same for reading, with up to three kinds of file to choose from: the first one's extension and action
// count for all. `read` changes the settings only when all of the file is good. Answers whether it did.
bool LoadSettingsFile(FilterDialog& dialog, std::span<const SettingsFileKind> kinds,
                      Status (*read)(const SettingsSource& source, FilterRecord& record));
