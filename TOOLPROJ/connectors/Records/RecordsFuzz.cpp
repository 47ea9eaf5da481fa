// Takes the data for the records of smart lines among three rectangles: reads and joins them, then moves,
// turns and draws everything.
#include "Core/API/Connectors.h"
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Ground/Tables.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t length) {
    static Application application;
    static const bool isReady = (application.LoadModules({MODULE_FOLDER "/" MODULE ".ZVT"}), true);
    if (!isReady) return 0;
    const DocumentRef document = host->NewDocumentOfKind(kDocumentIllustration);
    std::vector<ObjectRef> objects;
    for (int i = 0; i < 3; ++i) {
        const FixedRect frame{i << 22, i << 21, (i + 1) << 22, (i + 1) << 21};
        host->SetObjectKind(kObjKindRect, objects.emplace_back(host->NewObject()));
        host->SetObjectFrame(objects.back(), &frame);
    }
    for (size_t at = 0; at < length && objects.size() < 16; at += sizeof(ConnectorRecord)) {
        const ObjectRef line = objects.emplace_back(host->NewObject());
        host->SetObjectKind(kObjKindTool, line);
        host->SetObjectInfo(line, int32_t(kToolCodeConnectors), kInfoOwner);
        ObjectDataParams params{line, int32_t(length - at), {}, {}, kNoError};
        host->OpenMemoryInputStream(&params.stream, data + at, uint32_t(length - at));
        application.Send(kToolCodeConnectors, kMsgReadObjectData, &params);
        host->CloseInputFile(params.stream);
    }
    for (const ObjectRef line : objects)
        if (const auto* record = static_cast<const ConnectorRecord*>(host->GetObjectData(line))) {
            const auto one = [&](ObjectRef stored) {
                return objects[uint32_t(stored.value) % objects.size()];
            };
            RelinkConnectorParams request{line, one(record->startObject), one(record->endObject), 0};
            host->SendNotification(kNotifyRelinkConnector, &request);
        }
    for (const ObjectRef object : objects) {
        const ZVFixedPoint centre{};
        host->MoveObjectBy(object, 5 * kFixedOne, 9 * kFixedOne);
        host->RotateObject(object, 30 * kFixedOne, &centre);
        Picture({0, 0, 16 << 16, 16 << 16}, 1, 0, [&] { host->DrawObject(object); });
    }
    CloseDocument(document);
    return 0;
}
