// Progress windows and the user's wish to stop.
#pragma once

#include "Core/API/Files.h"

#include <string>

// 0 while a request of another module is served, which isn't asked whether the user wants to stop.
extern bool pollForCancel;

// The name and extension of a file; empty without one.
std::string NameOf(const FileSpec* file);

std::string MakeReadingTitle(const FileSpec* file, int32_t image, int32_t imageCount);
std::string WritingTitle(const FileSpec* file);
