// The texts that people type are in a code page, and so are those that modules get; a terminal, the command
// line and the names of layers, pages and properties in a document are in UTF-8. On a Japanese system modules
// get names in UTF-8, too.
#pragma once

#include <string>

// A Japanese system has its own.
unsigned TextCodePage();

// What has letters beyond the code page stays in UTF-8, and so does what is in the other form already.
std::string ToHostText(const std::string& text);
std::string FromHostText(const std::string& text);

// A document's name for a module's buffer, which has room for so many bytes and a zero behind them. Answers
// how many it took, without half a letter at the end.
size_t GiveName(const std::string& name, char* buffer, size_t room);
