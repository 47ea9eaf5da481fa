#include "TOOLPROJ/DXF/Export/Groups.h"

#include "TOOLPROJ/DXF/Coordinates.h"
#include "TOOLPROJ/DXF/Stream.h"

namespace {
template <class Value> void Put(int32_t code, Status (*write)(Value), Value value) {
    if (!HasFailed()) Fail(WriteDxfGroupCode(code));
    if (!HasFailed()) Fail(write(value));
}
} // namespace

void PutText(int32_t code, std::string_view text) {
    Put(code, WriteDxfLine, text);
}
void PutInteger(int32_t code, int32_t value) {
    Put(code, WriteDxfInt32, value);
}
void PutReal(int32_t code, Fixed value) {
    Put(code, WriteDxfReal, value);
}
void PutLength(int32_t code, Fixed points) {
    PutReal(code, PageLengthToDxf(points));
}

void PutPagePoint(int32_t base, const ZVFixedPoint& point) {
    if (!HasFailed()) Fail(WriteDxfPagePoint(point, base));
}
void PutOrigin() {
    if (!HasFailed()) Fail(WriteDxfPoint3({0, 0}, 0));
}

bool HasFailed() {
    return dxfRun.runStatus != kNoError;
}
void Fail(Status status) {
    if (!HasFailed()) dxfRun.runStatus = status;
}
