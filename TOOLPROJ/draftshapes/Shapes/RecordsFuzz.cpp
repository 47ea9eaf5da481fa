// Takes the data for a stored easy shape of either byte order: reads it, draws it and asks for its outline,
// its text area and its handles.
#include "Core/API/EasyShapes.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Ground/Tables.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t length) {
    static Application application;
    static const bool isReady = (application.LoadModules({MODULE_FOLDER "/" MODULE ".ZVT"}), true);
    if (!isReady || length == 0) return 0;
    const DocumentRef document = host->NewDocumentOfKind(kDocumentIllustration);
    const FixedRect frame{0, 0, 16 << 16, 24 << 16};
    const ObjectRef object = host->NewObject();
    host->SetObjectKind(kObjKindTool, object);
    host->SetObjectInfo(object, int32_t(kToolCodeDraftshapes), kInfoOwner);
    host->SetObjectFrame(object, &frame);

    std::vector<uint8_t> record(data, data + length);
    SwapDataParams swap{record.data(), int32_t(length)};
    if (length % 2) application.Send(kToolCodeDraftshapes, kMsgSwapObjectData, &swap);
    ObjectDataParams params{object, int32_t(length), {}, {}, kNoError};
    host->OpenMemoryInputStream(&params.stream, record.data(), uint32_t(length));
    application.Send(kToolCodeDraftshapes, kMsgReadObjectData, &params);
    host->CloseInputFile(params.stream);

    Picture(frame, 1, 0, [&] { host->DrawObject(object); });
    host->DisposeBlock(host->GetObjectPoints(object, true));
    WrapBoundsParams area{object, {}, 0};
    application.Send(kToolCodeDraftshapes, kMsgGetTextArea, &area);
    EditObjectParams edit{object};
    application.Send(kToolCodeDraftshapes, kMsgEditObject, &edit);
    host->SendToolEvent(kMsgTrackerEnd, nullptr);
    CloseDocument(document);
    return 0;
}
