// Procedures of a filter in the place of the view's own, and the way back.
#pragma once

#include <type_traits>
#include <vector>

class HookTable {
public:
    HookTable() = default;
    HookTable(const HookTable&) = delete;
    ~HookTable() { RemoveHooks(); }

    template <class Procedure>
    void InstallHook(Procedure& slot, std::type_identity_t<Procedure> replacement) {
        entries.push_back({reinterpret_cast<Any*>(&slot), Any(replacement), Any(slot)});
        slot = replacement;
    }

    void RemoveHooks() {
        for (; !entries.empty(); entries.pop_back()) *entries.back().slot = entries.back().saved;
    }

    // What stood where a replacement that is installed stands.
    template <class Procedure> Procedure Saved(Procedure replacement) const {
        for (const Entry& entry : entries)
            if (entry.replacement == Any(replacement)) return Procedure(entry.saved);
        return nullptr;
    }

private:
    using Any = void (*)();
    struct Entry {
        Any* slot;
        Any replacement, saved;
    };
    std::vector<Entry> entries;
};
