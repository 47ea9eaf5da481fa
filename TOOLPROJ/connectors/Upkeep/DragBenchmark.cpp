// One step of a drag of an object that 1,000 links reach: 500 lines in a chain, or in a star around it.
#include "Core/API/Connectors.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Objects/Drags.h"
#include "Platform/Host/Ground/Tables.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kLines = 500;

ZVFixedPoint PlaceOf(int box) {
    return {(100 + box % 7 * 10) * kFixedOne, (100 + box * 20) * kFixedOne};
}

void Join(ConnectorLinkType type, const std::vector<ObjectRef>& boxes, int from, int to) {
    const ObjectRef line = host->NewObject();
    ConnectorRecord record{PlaceOf(from), PlaceOf(to),   {},   line, {}, {},
                           kAnchorCentre, kAnchorCentre, type, {}};
    if (type == kLinkFixedLength)
        record.fixedLength = host->ComputeFixedDistance(&record.startPoint, &record.endPoint);
    host->SetObjectKind(kObjKindTool, line);
    host->SetObjectInfo(line, int32_t(kToolCodeConnectors), kInfoOwner);
    host->SetObjectPrivateData(line, &record, sizeof record);
    RelinkConnectorParams request{line, boxes[size_t(from)], boxes[size_t(to)], 0};
    host->SendNotification(kNotifyRelinkConnector, &request);
}

void DragStepOfLinks(benchmark::State& state) {
    Application application;
    application.LoadModules({MODULE_FOLDER "/connectors.ZVT"});
    host->NewDocumentOfKind(kDocumentIllustration);
    std::vector<ObjectRef> boxes;
    for (int i = 0; i <= kLines; ++i) {
        const ZVFixedPoint centre = PlaceOf(i);
        FixedRect frame;
        host->CenteredSquare(&centre, 4 * kFixedOne, &frame);
        boxes.push_back(host->NewObject());
        host->SetObjectKind(kObjKindRect, boxes.back());
        host->SetObjectFrame(boxes.back(), &frame);
        if (i > 0) Join(ConnectorLinkType(state.range(0)), boxes, state.range(1) ? 0 : i - 1, i);
    }
    host->BeginUndoableChange();
    Fixed way = 30 * kFixedOne;
    MoveByDrag(boxes[0], [&](FixedRect& target) {
        way = -way;
        host->OffsetFixedRect(&target, way, way / 2);
        return state.KeepRunning();
    });
    host->EndUndoableChange(kNoError);
}
BENCHMARK(DragStepOfLinks)
    ->ArgsProduct({{kLinkBasic, kLinkFixedLength, kLinkLocked}, {0, 1}})
    ->ArgNames({"type", "star"})
    ->Unit(benchmark::kMillisecond);

} // namespace
