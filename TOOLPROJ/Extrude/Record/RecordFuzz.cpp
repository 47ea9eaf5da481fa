// Takes the data for a stored solid of either byte order, and draws it.
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Tables.h"

#include <vector>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t length) {
    static Application application;
    static const bool isReady = (application.LoadModules({MODULE_FOLDER "/" MODULE ".ZVT"}), true);
    if (!isReady || length == 0) return 0;
    std::vector<uint8_t> record(data, data + length);
    SwapDataParams swap{record.data(), int32_t(length)};
    if (length % 2) application.Send(FourCC("Extr"), kMsgSwapObjectData, &swap);
    ObjectDataParams params{kNoObject, swap.size, {}, {0, 0, 100 * kFixedOne, 100 * kFixedOne}, kNoError};
    host->OpenMemoryInputStream(&params.stream, record.data(), uint32_t(length));
    application.Send(FourCC("Extr"), kMsgDrawObjectData, &params);
    host->CloseInputFile(params.stream);
    return 0;
}
