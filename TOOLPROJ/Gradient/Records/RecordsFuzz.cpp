// Takes the data for a stored gradient of either byte order: converts it both ways and draws it.
#include "Core/API/GradientSuite.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Ground/Tables.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t length) {
    static Application application;
    static const bool isReady = (application.LoadModules({MODULE_FOLDER "/" MODULE ".ZVT"}), true);
    if (!isReady || length == 0) return 0;
    std::vector<uint8_t> record(data, data + length);
    auto size = int32_t(length);
    if (length % 2) application.Send(kToolCodeGradient, kMsgFillSwap, record.data(), &size);
    for (const uint32_t message : {kMsgFillConvertIn, kMsgFillConvertOut}) {
        FillConvertParams params{960730, 1, host->AllocateBlock(size, kMovable), nullptr};
        host->MoveBytes(record.data(), params.source, size);
        application.Send(kToolCodeGradient, message, &params);
        host->DisposeBlock(params.source);
        host->DisposeBlock(params.result);
    }
    FillDrawParams request{host->NewFill(kFillGradient, record.data(), size, ""),
                           {0, 0, 16 << 16, 24 << 16},
                           100,
                           {},
                           kNoObject};
    Picture(request.area, 1, 0, [&] { application.Send(kToolCodeGradient, kMsgFillDraw, &request); });
    host->ReleaseAttribute(request.fill);
    return 0;
}
