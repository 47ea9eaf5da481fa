// What stands behind a file specification, and the codes that name a file's kind and program on a Macintosh.
#pragma once

#include "Core/API/Files.h"

#include <string>

struct FileSpec {
    std::string path; // whole, as the system's functions take it; empty when it names no file yet
};

struct TypeCreator {
    OwnerCode type = 0, creator = 0;
};

// Kept with the file, in an extended attribute; where the disk has none they are left out.
Status StoreTypeCreator(const std::string& path, TypeCreator codes);

// The codes that a save dialog was given, under the value that it answers; none for other values.
int32_t RememberCreation(TypeCreator codes);
TypeCreator CodesOfCreation(int32_t creation);

// A specification of the caller's for a path in any writing, also one beside the current folder.
FileSpec* NewSpecFor(const std::string& path);

// The parts that BuildFiles puts together.
void BuildFileSpecs(FileSystemSuite& suite);
void BuildHostFiles(FileSystemSuite& suite);
void BuildFileDialogs(FileSystemSuite& suite);
