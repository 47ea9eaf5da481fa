#include "Program/Program.h"

void ShowSamples(const Arguments&) {}
