#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/pixelfx/Commands.h"

#include <cstdlib>

void RunFeather(int16_t) {
    host->ReportAssertion("RunFeather isn't built yet", __FILE__, __LINE__);
    std::abort();
}
