// The texts that people type and documents hold are in a code page; a terminal and the command line have
// UTF-8.
#pragma once

#include <string>

// A Japanese system has its own.
unsigned TextCodePage();

// What is in the other form already stays as it is.
std::string ToHostText(const std::string& text);
std::string FromHostText(const std::string& text);
