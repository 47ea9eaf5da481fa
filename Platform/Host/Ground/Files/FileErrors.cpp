#include "Platform/Host/Ground/Files/FileErrors.h"

#include "Core/API/Files.h"

#include <cerrno>

Status StatusOfError(int error) {
    switch (error) {
    case 0:
        return kNoError;
    case ENOENT:
    case ENOTDIR:
        return kFileNotFound;
    case EEXIST:
        return kFileExists;
    case EACCES:
    case EPERM:
    case EROFS:
    case ETXTBSY:
        return kNoPermission;
    case ENOSPC:
    case EDQUOT:
    case EFBIG:
        return kDiskFull;
    case EISDIR:
    case ENAMETOOLONG:
    case EINVAL:
    case ELOOP:
        return kBadFileName;
    case ENOMEM:
        return kOutOfMemory;
    default:
        return kFileError;
    }
}

Status LatestFileError() {
    return errno ? StatusOfError(errno) : kFileError;
}
