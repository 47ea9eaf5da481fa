// Outlines that are kept with the preferences to be used again, numbered from 1; and the settings.
#pragma once

#include "TOOLPROJ/Envelope/Objects/Record.h"

namespace envelope {

int16_t CountTemplates();

// An envelope without a mesh; empty when it is missing or damaged.
std::optional<Envelope> FetchTemplate(int32_t number);

// The outline of the selected object becomes the last template. Both tell the user why they can't.
bool AcquireTemplate();
bool RemoveTemplate(int32_t number);

void LoadSettings();
void StoreSettings();

} // namespace envelope
