#include "Platform/Windows/Kernel.h"

static DWORD latestError;

DWORD GetLastError() {
    return latestError;
}
void SetLastError(DWORD error) {
    latestError = error;
}
