#include "Platform/Windows/Kernel/Errors.h"

#include "Platform/Windows/Kernel.h"

#include <cerrno>

static DWORD latestError;

DWORD GetLastError() {
    return latestError;
}
void SetLastError(DWORD error) {
    latestError = error;
}

DWORD kernel::ErrorFor(int number) {
    switch (number) {
    case 0:
        return ERROR_SUCCESS;
    case ENOENT:
        return ERROR_FILE_NOT_FOUND;
    case ENOTDIR:
        return ERROR_PATH_NOT_FOUND;
    case EEXIST:
        return ERROR_FILE_EXISTS;
    case EBADF:
        return ERROR_INVALID_HANDLE;
    case ENOMEM:
        return ERROR_NOT_ENOUGH_MEMORY;
    case ENOSPC:
    case EDQUOT:
        return ERROR_DISK_FULL;
    case EACCES:
    case EPERM:
    case EISDIR:
    case EROFS:
        return ERROR_ACCESS_DENIED;
    default:
        return ERROR_WRITE_FAULT;
    }
}
