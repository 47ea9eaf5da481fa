// Which pages of the document go into which files, for formats that hold one page.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct PageFile {
    int32_t page; // counted from 1; 0 for the document as a whole
    std::string target;
};

// As the setting "page" says: a number, or all, which writes a file for each. Who says nothing gets the page
// that is in front, and is told of the others.
std::vector<PageFile> PageFilesFor(const std::string& target);

void TurnTo(const PageFile& file);

// Whether nothing shows on the page in front.
bool IsPageEmpty();
