// Files are written into a folder that stands in for another one until all went well. Modules that ask before
// they replace a file hear of the earlier files there, and who doesn't answer them keeps his.
#pragma once

#include <string>

// While one lives. The file that the user named is replaced without a question.
class StandInFolder {
public:
    // Both folders end with a slash.
    StandInFolder(const std::string& folder, const std::string& standsFor, const std::string& named);
    ~StandInFolder();
    StandInFolder(const StandInFolder&) = delete;
    StandInFolder& operator=(const StandInFolder&) = delete;

private:
    const std::string folder;
};

// Where a file will be that is written into such a folder; others are there already.
std::string FinalPathOf(const std::string& path);

// Whether the folder that is stood in for has such a file.
bool HasEarlierFile(const std::string& path);

// The answer when nobody else gives one, for a question that names the earlier file which a module has heard
// of last: the setting "replace" says yes or no. Without it the user is told of the file, and the answer is
// no.
enum class Replacement { kNotAsked, kNo, kYes };
Replacement MayReplaceEarlierFile(const std::string& question);

// Lets that earlier file go. The path of the new one that takes its place; "" when no module has heard of
// any.
std::string ReplaceEarlierFile();
