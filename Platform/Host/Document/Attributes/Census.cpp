// Attributes that the data of modules' objects names. Its copies come and go without their owner, so it is
// asked from time to time what is named still.
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <set>
#include <utility>

namespace {
struct NamedAttributes {
    std::set<int32_t> kept; // with a use each
    bool areFewer = false;
};
} // namespace

void KeepWhileNamed(AttributeRef attribute) {
    if (FindAttribute(attribute) && State<NamedAttributes>().kept.insert(attribute.value).second)
        RetainAttribute(attribute);
}

void NoteNamesGone() {
    State<NamedAttributes>().areFewer = true;
}

void GiveUpUnnamedAttributes() {
    auto& [kept, areFewer] = State<NamedAttributes>();
    if (!std::exchange(areFewer, false) || kept.empty()) return;
    const int32_t limit = *kept.rbegin() + 1;
    std::vector<int32_t> lineStyles(size_t(limit), 0), fills(size_t(limit), 0);
    AttributeCensus census{lineStyles.data(), fills.data(), limit};
    SendNotification(kNotifyCountAttributeRefs, &census);
    CountReferencesOfEntries(census);
    std::erase_if(kept, [&](int32_t value) {
        const bool isNamed = lineStyles[size_t(value)] || fills[size_t(value)];
        if (!isNamed) ReleaseAttribute({value});
        return !isNamed;
    });
}
