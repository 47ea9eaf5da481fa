// Calls that modules put off until the host has finished what it is doing.
#pragma once

// Makes all calls that wait, also those that are posted meanwhile. The host does it after each thing the user
// did.
void RunDeferredCalls();
