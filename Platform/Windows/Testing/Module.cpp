#include "Platform/Windows/Modules.h"

static HMODULE self;

[[gnu::constructor]] static void KeepSelf() {
    self = GetModuleBeingLoaded();
}

extern "C" [[gnu::visibility("default")]] uint32_t OwnHandle() {
    return self.Number();
}
