// The names that the files of fonts hold. Each is empty where the file has none, or is damaged.
#pragma once

#include <istream>
#include <string>
#include <string_view>

// From a TrueType font's table 'name': the one in American English.
std::string FindTrueTypeName(std::string_view table, int nameId);

std::string ReadType1FamilyName(std::istream& program);

struct PfmNames {
    std::string face, postScript;
};
PfmNames ReadPfmNames(std::istream& metrics);
