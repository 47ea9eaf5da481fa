// Loaded libraries and the resources that they carry.
//
// A module file is an ELF library whose section .rsrc holds a compiled resource script (.res). Its start-up
// code learns its own handle from GetModuleBeingLoaded, since it exports no entry point of its own for that.
#pragma once

#include "Platform/Windows/Types.h"

// 0 when the file is missing or no library; GetModuleLoadError then says why, in one sentence.
HMODULE LoadLibraryA(const char* path);
BOOL FreeLibrary(HMODULE module);
FARPROC GetProcAddress(HMODULE module, const char* name);

HMODULE GetModuleBeingLoaded();
const char* GetModuleLoadError();

// A module handle for a library that is part of the program itself, with the resources of a .res file; the
// host's own texts, menus and cursors are found through one.
HMODULE AddResourceFile(const char* path);

// Types and names are texts, or numbers made with MAKEINTRESOURCEA. The data stays in place while the module
// is loaded, and nothing needs to be freed.
HRSRC FindResourceA(HMODULE module, const char* name, const char* type);
HGLOBAL LoadResource(HMODULE module, HRSRC resource);
void* LockResource(HGLOBAL data);
BOOL FreeResource(HGLOBAL data);
DWORD SizeofResource(HMODULE module, HRSRC resource);

// Calls the procedure for each resource of a type, the named ones first, then the numbered ones in ascending
// order, until it answers 0. Answers 0 when there are none or the procedure ended it.
using ENUMRESNAMEPROCA = BOOL (*)(HMODULE module, const char* type, char* name, LPARAM data);
BOOL EnumResourceNamesA(HMODULE module, const char* type, ENUMRESNAMEPROCA procedure, LPARAM data);

// Copies a text of the string table in code page 1252 and ends it with a zero, cut to size - 1 characters;
// answers its length, 0 when there is none.
int LoadStringA(HINSTANCE module, UINT id, char* text, int size);
