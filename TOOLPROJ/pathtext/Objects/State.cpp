#include "TOOLPROJ/pathtext/Objects/State.h"

namespace pathtext {

namespace {
std::map<int32_t, CurveToolState> states; // by document

DocumentSuite& Documents() {
    return *hostGlobals->hostServices->documents;
}

struct LaterCall {
    void (*work)();
    DocumentRef document;
};

void CountIn(const TextStyle& style, const AttributeCensus& census) {
    census.AddFill(style.fill);
    census.AddFill(style.frameColor);
    census.AddLineStyle(style.frameLineStyle);
}

uint8_t RunLaterCall(ListenerRef call, void*, uint32_t message, void*) {
    if (message != kMsgDeferredCallDue) return 0;
    const LaterCall later = *static_cast<const LaterCall*>(host->GetListenerData(call));
    host->DisposeHandler(host->GetListenerHandler(call));
    const DocumentRef current = Documents().GetCurrentDocument();
    if (!states.contains(later.document.value) || Documents().SetCurrentDocument(later.document)) return 1;
    later.work();
    Documents().SetCurrentDocument(current);
    return 1;
}
} // namespace

CurveToolState& ToolState() {
    return states[Documents().GetCurrentDocument().value];
}

void ForgetToolState() {
    states.erase(Documents().GetCurrentDocument().value);
}

void ForgetAllToolStates() {
    states.clear();
}

void CountAttributes(const AttributeCensus& census) {
    const auto count = [](const void* data, int32_t size, void* context) {
        if (!IsWholeRecord(data, size)) return;
        const CurveTextData& record = *static_cast<const CurveTextData*>(data);
        for (const CurveStyleElement& slot : std::span(record.Styles(), size_t(record.charArrayOffset)))
            CountIn(slot.style, *static_cast<const AttributeCensus*>(context));
    };
    AttributeCensus all = census;
    host->ForEachObjectData(kToolCodePathtext, count, &all);
    for (const auto& [document, state] : states)
        if (state.edit) CountAttributes(*state.edit, census);
}

void CountAttributes(const Caret& caret, const AttributeCensus& census) {
    if (caret.typingStyle) CountIn(caret.typingStyle->style, census);
}

bool IsPathText(ObjectRef object) {
    return host->GetObjectKind(object) == kObjKindTool &&
           OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == kToolCodePathtext &&
           IsWholeRecord(host->GetObjectData(object), host->GetObjectInfo(object, kInfoDataSize));
}

bool IsEdited(ObjectRef object) {
    return object != kNoObject && ToolState().editedObject == object;
}

CurveText TextOf(ObjectRef object) {
    return IsEdited(object) ? CurveText(ToolState().workingCopy, true) : CurveText(object);
}

ZVFixedPoint ToObjectSpace(ObjectRef object, ZVFixedPoint point) {
    if (Matrix matrix; host->GetObjectMatrix(object, &matrix)) host->InverseTransformPoint(&point, &matrix);
    return point;
}

Quad OnPage(ObjectRef object, Quad quad) {
    if (Matrix matrix; host->GetObjectMatrix(object, &matrix)) host->TransformPoints(quad.data(), 4, &matrix);
    return quad;
}

void CallLater(void (*work)()) {
    constexpr int32_t kPriority = 10000;
    const LaterCall later{work, Documents().GetCurrentDocument()};
    if (const HandlerRef handler = host->NewHandler(RunLaterCall))
        host->PostDeferredCall(handler, &later, sizeof later, kPriority);
}

} // namespace pathtext
