#include "TOOLPROJ/kits/texts/Texts.h"

#include <algorithm>
#include <span>

TextRecord* EditedText() {
    return EditedObject() == kNoObject ? nullptr : static_cast<TextRecord*>(hostGlobals->currentView->text);
}

ObjectRef EditedObject() {
    const ViewRecord* const view = hostGlobals->currentView;
    return view && view->text ? view->editedObject : kNoObject;
}

bool IsTextObject(ObjectRef object) {
    return object != kNoObject && host->GetObjectKind(object) == kObjKindText;
}

bool IsToolTextObject(ObjectRef object) {
    if (object.value < 1 || host->GetObjectKind(object) != kObjKindTool) return false;
    const auto owner = OwnerCode(host->GetObjectInfo(object, kInfoOwner));
    return owner == kToolCodePathtext || owner == FourCC("Tabl");
}

std::string_view CharactersIn(const TextRecord& text) {
    return {text.characters, size_t(text.length)};
}

std::string_view CharactersIn(ObjectRef object) {
    if (object == EditedObject()) return CharactersIn(*EditedText());
    int32_t size = 0;
    host->GetObjectDataSize(object, &size);
    const int32_t room = size - int32_t(sizeof(StoredTextHeader));
    if (room <= 0) return {};
    const auto* const header = static_cast<const StoredTextHeader*>(host->GetObjectData(object));
    return {reinterpret_cast<const char*>(header + 1), size_t(std::clamp(header->textLength, 0, room))};
}

TextObjectInfo InfoOfText(ObjectRef object) {
    TextObjectInfo info{};
    if (object == EditedObject())
        host->GetEditedTextInfo(&info, EditedText());
    else
        host->GetTextObjectInfo(object, &info);
    return info;
}

const TextStyle& StyleAt(const TextObjectInfo& info, int32_t position) {
    const std::span<const TextRun> runs(info.runs->runs, size_t(info.runs->runCount));
    const auto behind = std::ranges::upper_bound(runs.subspan(1), position, {}, &TextRun::start);
    return info.styles[behind[-1].style];
}

const CurveTextData* PathTextOf(ObjectRef object) {
    if (!IsToolTextObject(object)) return nullptr;
    int32_t size = 0;
    host->GetObjectDataSize(object, &size);
    return WholeCurveText(host->GetObjectData(object), size);
}

void CollectTexts(ObjectRef object, bool entersOpaqueGroups, std::vector<ObjectRef>& texts) {
    host->SpinWaitCursor();
    if (IsTextObject(object) || IsToolTextObject(object)) return texts.push_back(object);
    if (host->GetObjectKind(object) != kObjKindGroup || (!entersOpaqueGroups && host->IsOpaqueGroup(object)))
        return;
    for (int32_t i = 0, count = host->CountMembers(object); i < count; ++i)
        CollectTexts(host->GetMember(object, i), entersOpaqueGroups, texts);
}

std::vector<ObjectRef> CollectDocumentTexts(bool entersOpaqueGroups) {
    std::vector<ObjectRef> texts;
    for (int32_t number = 1; number <= Pages().CountDocumentLayers(); ++number) {
        const LayerRef layer = Pages().GetNthDocumentLayer(number);
        for (int32_t i = 1, count = Pages().CountLayerObjects(layer); i <= count; ++i)
            CollectTexts(Pages().GetNthLayerObject(layer, i), entersOpaqueGroups, texts);
    }
    return texts;
}

// The current one if that shows the object; 0 when none does.
static PageRef FindObjectPage(ObjectRef object) {
    ObjectPlace place;
    if (Pages().FindObjectPlace(Pages().GetCurrentPage(), object, &place)) return Pages().GetCurrentPage();
    for (int32_t number = 1; number <= Pages().CountPages(); ++number)
        if (const PageRef page = Pages().GetNthPage(number); Pages().FindObjectPlace(page, object, &place))
            return page;
    return {};
}

void ShowPageOf(ObjectRef object) {
    ShowPage(FindObjectPage(object));
}

void ShowPage(PageRef page) {
    if (!page || page == Pages().GetCurrentPage()) return;
    Pages().SetCurrentPage(page);
    hostGlobals->hostServices->documents->RedrawActiveDocument();
    CallPagePaletteTool();
}

void CallPagePaletteTool() {
    const int16_t palette = host->FindToolIndex(FourCC("PAGP"));
    if (palette >= 0) host->CallTool(palette, nullptr, kMsgPageChanged, nullptr);
}
