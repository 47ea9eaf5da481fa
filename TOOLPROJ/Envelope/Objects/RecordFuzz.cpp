// Takes the data for a stored envelope of either byte order: maps an oval through it, and edits it.
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Ground/Tables.h"

#include <vector>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t length) {
    constexpr OwnerCode kEnvelope = FourCC("Enve");
    static Application application;
    static const bool isReady = (application.LoadModules({MODULE_FOLDER "/" MODULE ".ZVT"}), true);
    if (!isReady || length == 0) return 0;
    const DocumentRef document = host->NewDocumentOfKind(kDocumentIllustration);
    const FixedRect frame{0, 0, 16 << 16, 24 << 16};
    const ObjectRef oval = host->NewObject();
    host->SetObjectKind(kObjKindOval, oval);
    host->SetObjectFrame(oval, &frame);
    EditObjectParams path{host->MakePathCopy(oval)};
    host->InsertObject(path.object);

    std::vector<uint8_t> record(data, data + length);
    auto size = int32_t(length);
    if (data[0] == 0) application.Send(kEnvelope, kMsgSwapToolData, record.data(), &size);
    host->AttachToolData(path.object, kEnvelope, record.data(), size);
    application.Send(kEnvelope, kMsgEditObject, &path);
    host->SendToolEvent(kMsgTrackerEnd, nullptr);
    CloseDocument(document);
    return 0;
}
