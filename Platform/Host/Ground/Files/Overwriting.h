// One way for all who write a file that may be there already: a draft is written first, and takes the place
// of the earlier file when it is whole. Whatever fails before that leaves the earlier one as it was.
#pragma once

#include <string>
#include <sys/stat.h>

// What a link leads to, also when that isn't there yet; empty, with errno, when the path leads nowhere.
std::string WithoutLinks(const std::string& path);

// Makes an empty file for the draft: beside the other one, or among the temporary files where that folder
// takes none. Its path; empty, with errno, when there is a file that may not be written.
std::string MakeDraftFor(const std::string& path);

// Puts the draft in its place; it is gone then. What can be written but not replaced, as a device, a pipe, a
// mount or a file in a folder of others, gets its bytes. False, with errno, when that fails.
bool MoveOver(const std::string& draft, const std::string& path);

// For the file that will replace another one: it gets the permissions of that, and its owner where that is
// allowed. False, with errno, when the disk can't keep what was written, which some find out late.
bool TakeAfter(const std::string& draft, const struct stat& earlier);

bool CopyToStream(const std::string& file, int descriptor); // false, with errno, when it fails
