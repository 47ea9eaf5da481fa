// The loaded tool modules.
#pragma once

#include "Core/API/ToolCall.h"
#include "Core/API/Tools.h"

#include <string>
#include <vector>

// Loads a module file, registers its tool code and answers its index. A file that is missing, damaged, made
// for a newer host or loaded already is refused: the answer is 0, and the problem is said in a few words.
int16_t LoadModule(const std::string& path, std::string& problem);

// The same for one that lies in the program itself, as where a test plays a module.
using ModuleEntry = int32_t (*)(ToolCall* call);
int16_t AddModule(OwnerCode code, ModuleEntry entry);

// The indexes of all loaded modules, in the order of loading.
std::vector<int16_t> LoadedModules();

HINSTANCE ModuleInstance(int16_t toolIndex);
OwnerCode ModuleCode(int16_t toolIndex);
std::string ModuleName(int16_t toolIndex); // as the user knows it
std::string ModuleFile(int16_t toolIndex); // without folder and extension

// The index of the module that a procedure lies in, 0 for the host's own.
int16_t ModuleOfProcedure(const void* procedure);

// Drops whatever a module registered with the host, then unloads it.
void UnloadModule(int16_t toolIndex);

// Who keeps something of modules adds a function that drops it; it is called while the module is still there.
void DropAtUnload(void (*drop)(int16_t toolIndex));

// Operations that modules get too: Core/API/Tools.h tells what they do.
ToolRecord* GetToolEntry(int16_t toolIndex);
int16_t FindToolIndex(OwnerCode code);
int32_t CallTool(int16_t toolIndex, void* auxData, uint32_t message, void* params);
