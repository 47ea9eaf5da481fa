#pragma once

#include "Core/API/Files.h"

// Operations that modules get too: Core/API/Files.h tells what they do.
void DisposeFileSpec(FileSpec* spec);
bool GetMainDictionaryFolder(char* folder, int32_t size);
Status RunOpenFileDialog(OpenFileDialogRecord* record, FileSpec** spec);
Status NewFileSpec(FileSpec** spec);
Status SetFileSpecPath(FileSpec* spec, const char* path);
Status GetFileSpecPath(const FileSpec* spec, char* path, int32_t size);
Status NewTemporaryFileSpec(const char* name, FileSpec** spec);
Status SeekHostFile(HostFile* file, int32_t mode, int32_t offset, int32_t* position);
Status WriteHostFile(HostFile* file, int32_t* count, const void* bytes);
