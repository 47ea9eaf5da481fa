#include "Platform/Windows/Modules.h"

HMODULE GetModuleBeingLoaded() {
    return {};
}
int LoadStringA(HINSTANCE, UINT, char*, int) {
    return 0;
}
