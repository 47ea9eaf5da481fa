// The suites that the module publishes.
#pragma once

#include "Core/API/Types.h"

Status AddImageInOutSuite();
Status AddGifImageSuite();
Status RestoreGifImageSuite();
