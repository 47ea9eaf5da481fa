// Failures of the host itself for which ReportError has a reason.
#pragma once

#include "Core/API/Types.h"

constexpr Status kBrushTooLarge = -30102;
