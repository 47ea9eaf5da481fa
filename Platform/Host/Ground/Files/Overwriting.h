// The ways to a file that can't be replaced by simply moving another one there.
#pragma once

#include <string>

// What a link leads to, also when that isn't there yet; empty, with errno, when the path leads nowhere.
std::string WithoutLinks(const std::string& path);

// Both are false, with errno, when they fail.
bool CopyToStream(const std::string& file, int descriptor);
// What is there may also be a device or a pipe. Room is made first, so that a full disk leaves an earlier
// content as it was.
bool CopyOver(const std::string& file, const std::string& target);

// Moves the file into the other one's place. Where that can be written but not replaced, as a file that is a
// mount or lies in a folder of others, it is copied; the first name may stay then.
bool MoveOver(const std::string& file, const std::string& target);
