// Alerts, status and progress displays, the wait cursor.
#pragma once

#include "Core/API/Types.h"

struct AlertProcs {
    // Shows a message with up to three buttons and answers the number of the one pressed, from 1. The texts
    // end with a zero; an empty one leaves its button out.
    int16_t (*ShowAlert)(const char* message, const char* button1, const char* button2, const char* button3);
};

struct AlertGlobals {};
