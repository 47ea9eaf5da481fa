// Giving the attributes that the user has changed to the selection.
#pragma once

#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/typesheet/Attributes/TypeAttributes.h"

// The changed attributes, and the chosen styles beneath them. The character mask is of kChar...
StyleDefinition DefineChanges(const TypeAttributes& attributes);

// A mask of kChar... as the host's calls take it: of kApply..., with the keep bits in force while it stands.
class ApplyMask {
public:
    explicit ApplyMask(uint32_t characterMask);
    const uint32_t mask;

private:
    const ReplacedValue<uint8_t> keptFaces;
    const ReplacedValue<uint32_t> keptFlags;
};

// To the edited text, the selected objects, another module's editor or the defaults, whichever comes first.
void ApplyTypeAttributes(const TypeAttributes& attributes);

// The same as a change of its own, which a locked selection refuses.
void ApplyTypeOptions(TypeAttributes attributes, bool focusesDocument);

// The current attributes, as the palette applies them.
void ApplyCurrentAttributes();
