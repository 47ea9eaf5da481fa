// Blocks aren't kept: their place in the file is, and each insert reads them anew.
#pragma once

void ReadDxfBlocksSection();
