#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/pixelfx/Commands.h"

#include <cstdlib>

void RunColorRange(int16_t) {
    host->ReportAssertion("RunColorRange isn't built yet", __FILE__, __LINE__);
    std::abort();
}
