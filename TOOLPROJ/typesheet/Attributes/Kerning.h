// Kerning in small steps.
#pragma once

#include <cstdint>

// Tightens, loosens, or asks for the step.
void FineKerningCommand(int32_t command);
