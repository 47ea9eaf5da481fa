// The functions of the Windows kernel that the modules call: memory, files, settings, time and texts.
#pragma once

#include "Platform/Windows/Types.h"

// Why the latest function failed.
constexpr DWORD ERROR_SUCCESS = 0;
constexpr DWORD ERROR_FILE_NOT_FOUND = 2;
constexpr DWORD ERROR_INVALID_HANDLE = 6;
constexpr DWORD ERROR_NOT_ENOUGH_MEMORY = 8;
constexpr DWORD ERROR_INVALID_PARAMETER = 87;
constexpr DWORD ERROR_INSUFFICIENT_BUFFER = 122;
constexpr DWORD ERROR_MORE_DATA = 234;
constexpr DWORD ERROR_NO_MORE_FILES = 18;
DWORD GetLastError();
void SetLastError(DWORD error);

// Global memory blocks. A block has an address only while it is locked; one of 0 bytes has none, and can be
// grown.
constexpr UINT GMEM_MOVEABLE = 0x2;
constexpr UINT GMEM_ZEROINIT = 0x40;
constexpr UINT GMEM_DDESHARE = 0x2000;
HGLOBAL GlobalAlloc(UINT flags, size_t size);
// The handle stays the same. 0 when there is no memory, or when a locked block would have to move and the
// flags don't have GMEM_MOVEABLE; the block is then as it was.
HGLOBAL GlobalReAlloc(HGLOBAL block, size_t size, UINT flags);
// Answers 0 when the block is gone, and the handle when it wasn't one.
HGLOBAL GlobalFree(HGLOBAL block);
void* GlobalLock(HGLOBAL block);
// Answers whether the block is still locked.
BOOL GlobalUnlock(HGLOBAL block);
size_t GlobalSize(HGLOBAL block);

// Private heaps; all that is left in one goes with it.
constexpr DWORD HEAP_NO_SERIALIZE = 1;
constexpr DWORD HEAP_ZERO_MEMORY = 8;
HANDLE HeapCreate(DWORD flags, size_t initialSize, size_t maximumSize);
BOOL HeapDestroy(HANDLE heap);
void* HeapAlloc(HANDLE heap, DWORD flags, size_t size);
BOOL HeapFree(HANDLE heap, DWORD flags, void* memory);

// Files. A path may be written in the way of Windows or of this system (Kernel/Paths.h).
constexpr DWORD FILE_ATTRIBUTE_READONLY = 0x1;
constexpr DWORD FILE_ATTRIBUTE_HIDDEN = 0x2;
constexpr DWORD FILE_ATTRIBUTE_DIRECTORY = 0x10;
constexpr DWORD FILE_ATTRIBUTE_NORMAL = 0x80;
constexpr HANDLE INVALID_HANDLE_VALUE{0xFFFFFFFF};

struct FILETIME { // 100 ns since 1601
    DWORD dwLowDateTime, dwHighDateTime;
};
struct WIN32_FIND_DATAA {
    DWORD dwFileAttributes;
    FILETIME ftCreationTime, ftLastAccessTime, ftLastWriteTime;
    DWORD nFileSizeHigh, nFileSizeLow;
    DWORD dwReserved0, dwReserved1;
    char cFileName[260];
    char cAlternateFileName[14];
};
// Files whose names fit a pattern with * and ?, in the order of their names.
HANDLE FindFirstFileA(const char* pattern, WIN32_FIND_DATAA* found);
BOOL FindNextFileA(HANDLE search, WIN32_FIND_DATAA* found);
BOOL FindClose(HANDLE search);

// Writes the folder's path; answers its length, or the size that it needs when the buffer is too small.
DWORD GetCurrentDirectoryA(DWORD size, char* path);

// The registry, to be read only: registry.ini with the user's own settings. Its [sections] are the keys with
// their whole path, such as [HKEY_CURRENT_USER\Software\Maker\Program], and the name=value lines below them
// its texts.
constexpr HKEY HKEY_CLASSES_ROOT{0x80000000};
constexpr HKEY HKEY_CURRENT_USER{0x80000001};
constexpr HKEY HKEY_LOCAL_MACHINE{0x80000002};
constexpr DWORD KEY_QUERY_VALUE = 1;
constexpr DWORD KEY_READ = 0x20019;
constexpr DWORD REG_SZ = 1;
LONG RegOpenKeyExA(HKEY parent, const char* path, DWORD options, DWORD access, HKEY* key);
LONG RegQueryValueExA(HKEY key, const char* name, DWORD* reserved, DWORD* type, BYTE* data, DWORD* size);
LONG RegCloseKey(HKEY key);

// The name under which the user is known; size holds the room and then, when it was too small, the need.
constexpr DWORD NO_ERROR = 0;
DWORD WNetGetUserA(const char* networkName, char* user, DWORD* size);

// Milliseconds since some moment; they start again from 0 after 49 days.
DWORD GetTickCount();

struct SYSTEMTIME {
    WORD wYear, wMonth, wDayOfWeek, wDay, wHour, wMinute, wSecond, wMilliseconds;
};
void GetSystemTime(SYSTEMTIME* time); // Greenwich time

// value * numerator / denominator, rounded to the nearest; -1 when that is no 32-bit number.
int MulDiv(int value, int numerator, int denominator);

constexpr UINT CP_ACP = 0;
constexpr UINT CP_UTF8 = 65001;
UINT GetACP();
BOOL IsValidCodePage(UINT codePage);
// A length of -1 converts a text with its ending zero. Answers the number of characters, or with a size of 0
// the room that they need; 0 when it fails.
int MultiByteToWideChar(UINT codePage, DWORD flags, const char* text, int length, WCHAR* wide, int size);
