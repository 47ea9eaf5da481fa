#include "TOOLPROJ/legacydoc/Module/Resources.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Modules.h"

std::string LoadModuleString(ModuleText id) {
    return LoadResString(id).GetResString();
}

Bytes ModuleResource(const char* type, int id) {
    const HRSRC resource = FindResourceA(moduleInstance, MAKEINTRESOURCEA(id), type);
    if (!resource) return {};
    return {static_cast<const uint8_t*>(LockResource(LoadResource(moduleInstance, resource))),
            SizeofResource(moduleInstance, resource)};
}
