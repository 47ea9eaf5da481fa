// Takes the data for the stored record of a dimension: reads it, draws it, and has it worked out anew.
#include "Core/API/Dimensions.h"
#include "Core/API/ObjectMessages.h"
#include "Core/API/ToolRequests.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Ground/Tables.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t length) {
    static Application application;
    static const bool isReady = (application.LoadModules({MODULE_FOLDER "/" MODULE ".ZVT"}),
                                 bool(host->NewDocumentOfKind(kDocumentIllustration)));
    if (!isReady || length == 0) return 0;
    const ObjectRef object = host->NewObject();
    const FixedRect frame{0, 0, 48 * kFixedOne, 64 * kFixedOne};
    host->SetObjectKind(kObjKindTool, object);
    host->SetObjectInfo(object, int32_t(kToolCodeMeasure), kInfoOwner);
    host->SetObjectFrame(object, &frame);
    ObjectDataParams params{object, int32_t(length), {}, frame, 0};
    host->OpenMemoryInputStream(&params.stream, data, uint32_t(length));
    application.Send(kToolCodeMeasure, kMsgReadObjectData, &params);
    host->CloseInputFile(params.stream);

    const auto draw = [&] { Picture(frame, 1, 0, [&] { host->DrawObject(object); }); };
    draw();
    DimensionRequest request{object, 0};
    host->SendNotification(kMsgRecalculateDimension, &request);
    draw();
    host->DisposeObject(object);
    return 0;
}
