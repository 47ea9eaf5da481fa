// The procedures of the view that are replaced during an export.
#pragma once

#include "TOOLPROJ/Export/Frame/ALCOMMON.h"

#include <type_traits>
#include <vector>

class BypassTable {
public:
    template <class Procedure>
    void InstallBypass(Procedure& slot, std::type_identity_t<Procedure> replacement) {
        entries.push_back({reinterpret_cast<Any*>(&slot), Any(replacement), Any(slot)});
        slot = replacement;
    }

    // What stood where a replacement stands; null when it isn't installed.
    template <class Procedure> Procedure Previous(Procedure replacement) const {
        for (const BypassEntry& entry : entries)
            if (entry.pNewFunc == Any(replacement)) return Procedure(entry.pOldFunc);
        return nullptr;
    }

    void Restore() {
        constexpr Checker Check{"ZVGATE"};
        bool isWhole = true;
        for (const BypassEntry& entry : entries) {
            isWhole &= entry.pOldFunc != nullptr;
            if (!entry.pOldFunc) continue;
            Check(*entry.ppAddress == entry.pNewFunc, "*(pBypass->ppAddress) == pBypass->pNewFunc");
            *entry.ppAddress = entry.pOldFunc;
        }
        if (!Check(isWhole, "Something went wrong. Better to reset DrawProc.")) {
            host->RestoreDrawingProcs();
            host->RestoreViewProcs();
        }
        entries.clear();
    }

private:
    using Any = void (*)();
    struct BypassEntry {
        Any* ppAddress;
        Any pNewFunc, pOldFunc;
    };
    std::vector<BypassEntry> entries;
};
