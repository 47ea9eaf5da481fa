#include "TOOLPROJ/HTML/Filter/CHtmFilt.h"

std::unique_ptr<OrvaneFilter> CreateModuleFilter() {
    return std::make_unique<CHtmlFilter>();
}
