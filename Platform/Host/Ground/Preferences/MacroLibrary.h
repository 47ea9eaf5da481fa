#pragma once

// Offers the suite of the macro library, which lasts as long as the application runs.
void BuildMacroLibrary();
