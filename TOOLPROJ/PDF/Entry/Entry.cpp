#include "TOOLPROJ/PDF/Filter/PdfFilter.h"

std::unique_ptr<OrvaneFilter> CreateModuleFilter() {
    return std::make_unique<CPdfFilter>();
}
