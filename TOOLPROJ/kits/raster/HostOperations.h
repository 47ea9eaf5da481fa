#pragma once

#include "Core/API/PixelOps.h"
#include "Core/API/ZVTOOL.h"

// Offers a routine's work to the host's faster twin of it, with the routine's own arguments. Not 0 when the
// host did it.
template <class... Parameters, class... Arguments>
int32_t OfferToHost(int32_t (*HostBitmapOps::*twin)(Parameters...), Arguments... arguments) {
    if (!hostGlobals->hasBitmapOps) return 0;
    return (hostGlobals->hostServices->bitmapOps->*twin)(arguments...);
}
