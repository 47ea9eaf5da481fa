// The parameters of the message that the module is serving.
#pragma once

#include "Core/API/ZVTOOL.h"

template <class Params> Params& ParamsAs() {
    return *static_cast<Params*>(currentCall->params);
}
