// Reads the stored data of a path text, in either byte order; then draws, edits and writes what came of it.
#include "Core/API/CurveFlowSuite.h"
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Ground/Tables.h"
#include "TOOLPROJ/pathtext/Testing/Streams.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static Application& application = *new Application; // never quits: at exit the module is gone before it
    static const bool isLoaded = (application.LoadModules({MODULE_FOLDER "/" MODULE ".ZVT"}), true);
    if (!isLoaded || size == 0) return 0;
    const DocumentRef document = host->NewDocumentOfKind(kDocumentIllustration);
    const ObjectRef object = ReadPathText({data + 1, data + size}, data[0] & 1);
    Picture({0, 0, 400 * kFixedOne, 400 * kFixedOne}, 0.1, 0xffffff, [&] { host->DrawObject(object); });
    CurveFlow().ReplaceCurveText(object, "more", 0, 1);
    StreamOf(object);
    CloseDocument(document);
    return 0;
}
