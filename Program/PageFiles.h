// Which pages of the document go into which files.
#pragma once

#include "Platform/Host/Document/Images/Pictures.h"
#include "Platform/Host/Document/Layers/Layers.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

struct PageFile {
    int32_t page; // counted from 1; 0 for the document as a whole
    std::string target;
};

// As the setting "page" says: a number, or all, which writes a file for each. Who says nothing gets all pages
// where the format holds them, else the one that is in front, and is told of the others.
std::vector<PageFile> PageFilesFor(const std::string& target);

// Turns to the page of a file. While this lives, the document has no other, also for formats that hold all.
class [[nodiscard]] PageOfFile {
public:
    explicit PageOfFile(const PageFile& file);

private:
    std::optional<FrontPictureSize> size;
    std::optional<FrontPageAlone> alone;
};

// Whether nothing shows on the page in front.
bool IsPageEmpty();

// All that shows on the page in front or, of a document that is written as a whole, on any.
void SelectAllFor(const PageFile& file);
