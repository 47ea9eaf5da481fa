#include "Platform/Host/Ground/Preferences/MacroLibrary.h"

#include "Core/API/MacroLibrary.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <vector>

namespace {
struct MacroLibrary {
    struct Macro {
        MacroEntry entry;
        std::vector<uint8_t> saved;
    };
    std::vector<Macro> macros;
};

bool AddMacroToLibrary(const MacroEntry* entry, const void* saved, int32_t size) {
    const auto* const bytes = static_cast<const uint8_t*>(saved);
    State<MacroLibrary>().macros.push_back({*entry, {bytes, bytes + size}});
    return true;
}

AnyBlock GetNthMacro(int32_t number, MacroEntry* entry) {
    const auto& macros = State<MacroLibrary>().macros;
    if (size_t(number) - 1 >= macros.size()) return nullptr;
    const auto& [known, saved] = macros[size_t(number) - 1];
    *entry = known;
    const AnyBlock copy = AllocateBlock(int64_t(saved.size()), kMovable);
    if (copy) MoveBytes(saved.data(), copy, int64_t(saved.size()));
    return copy;
}
} // namespace

void BuildMacroLibrary() {
    auto& suite = HostSuite<MacroLibrarySuite>(MacroLibrarySuite::kName, 1);
    suite.AddMacroToLibrary = AddMacroToLibrary;
    suite.GetNthMacro = GetNthMacro;
}
