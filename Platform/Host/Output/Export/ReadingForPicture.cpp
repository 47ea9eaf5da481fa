#include "Platform/Host/Output/Export/ReadingForPicture.h"

#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Suites.h"

namespace {
struct Wanted {
    int32_t page = ReadingSuite::kNoPage;
};
} // namespace

ReadingForPicture::ReadingForPicture(int32_t page) {
    State<Wanted>().page = page;
}

ReadingForPicture::~ReadingForPicture() {
    State<Wanted>().page = ReadingSuite::kNoPage;
}

void BuildReadingSuite() {
    HostSuite<ReadingSuite>(ReadingSuite::kName, 1).GetPageForPicture = [] { return State<Wanted>().page; };
}
