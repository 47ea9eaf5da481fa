#include "Core/API/HostServices.h"
#include "TOOLPROJ/preflight/Fonts/Similarity.h"
#include "TOOLPROJ/preflight/Module/Checks.h"

static void VisitWithMembers(ObjectRef object, const std::function<void(ObjectRef)>& visit) {
    host->SpinWaitCursor();
    visit(object);
    if (host->GetObjectKind(object) != kObjKindGroup) return;
    for (int32_t i = 0, count = host->CountMembers(object); i < count; ++i)
        VisitWithMembers(host->GetMember(object, i), visit);
}

void ForEachPlacedObject(const std::function<void(ObjectRef)>& visit) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    for (int32_t number = 1; number <= pages.CountPages(); ++number) {
        const PageRef page = pages.GetNthPage(number);
        for (int32_t index = 1; index <= pages.CountPageLayers(page); ++index) {
            const LayerRef layer = pages.GetNthPageLayer(page, index);
            for (int32_t i = 1, count = pages.CountLayerObjects(layer); i <= count; ++i)
                VisitWithMembers(pages.GetNthLayerObject(layer, i), visit);
        }
    }
}

bool RunCheckDialog(int16_t dialogId, DialogProc procedure, void* data, int32_t title) {
    const DocumentSuite& documents = *hostGlobals->hostServices->documents;
    const DocumentRef document = documents.GetCurrentDocument();
    const DialogRecord record{moduleInstance, dialogId, procedure, data, LoadResString(title)};
    if (host->RunModalDialog(&record) == 0) return false;
    if (!document) return true;
    documents.SetCurrentDocument(document);
    host->SendNotification(kNotifyDocumentChecked, nullptr);
    return true;
}

int32_t DispatchToolCall() {
    constexpr uint32_t kMsgDocumentDataSwapped = 0x28000008;
    void* const params = currentCall->params;
    switch (currentCall->message) {
    case kMsgSwapDocumentData:
        if (StoredPanose* stored = StoredPanoseIn(static_cast<DocumentDataParams*>(params)->resource))
            host->SwapLongBytes(stored->version);
        [[fallthrough]];
    case kMsgDocumentDataSwapped:
        static_cast<DocumentDataParams*>(params)->answered = 1;
        break;
    case kMsgCheckDocument:
    case kMsgCheckImportedDocument:
        static_cast<CheckDocumentParams*>(params)->wasCancelled = !RunFontCheck();
        break;
    case kMsgCheckTools:
        CheckUnloadedTools();
        break;
    case kMsgCheckObjectList:
        CheckUnloadedTools(*static_cast<CheckObjectListParams*>(params));
        break;
    }
    return 0;
}
