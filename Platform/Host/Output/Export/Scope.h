// What of the document a file takes, as the settings "scope" and "layers" say.
#pragma once

#include "Core/API/Export.h"

#include <string>
#include <vector>

struct ExportScope {
    ExportScope(int32_t code = kExportPage) : code(code) {}

    int32_t code; // kExport...

    // Those that are written, unless it is empty: their count, then their numbers. With another code than
    // kExportLayers the module doesn't know of them.
    std::vector<int32_t> layers;
};

// For a file that is to be written. Formats without these settings don't ask for them. What can't be exported
// leaves a sentence in `problem`.
ExportScope GivenScope(const std::string& path, std::string& problem);

// Whether a file of this name gets the whole document and not one page.
bool HoldsAllPages(const std::string& path);

// While one lives, pages show the layers of the scope and no others, for modules that don't know of them and
// for pictures of parts of the page, and previews show the selection alone if that is what is written.
// Nothing is recorded for undo, and the document isn't changed afterwards.
class [[nodiscard]] ExportedPart {
public:
    explicit ExportedPart(const ExportScope& scope);
    ExportedPart(const ExportedPart&) = delete;
    ExportedPart& operator=(const ExportedPart&) = delete;
    ~ExportedPart();

private:
    struct Shown {
        PageRef page;
        const struct Layer* layer;
        bool isVisible;
    };
    std::vector<Shown> before;
};
