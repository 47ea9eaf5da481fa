// Tells which modules a document needs that aren't loaded.
#include "Platform/Windows/User.h"
#include "TOOLPROJ/preflight/Module/Checks.h"

#include <algorithm>
#include <string>
#include <vector>

namespace {
constexpr int16_t kToolsDialog = 400;
constexpr int32_t kListItem = 405, kCountItem = 407;
constexpr int32_t kTextUnknownTool = 20, kTextTitle = 51;
constexpr OwnerCode kParallelLines = FourCC("plin"), kGlowtube = FourCC("vneo");

constexpr struct KnownTool {
    OwnerCode code;
    int32_t name;
} kKnownTools[] = {{FourCC("CCir"), 9},  {FourCC("ZvTe"), 14}, {FourCC("DIMN"), 8},  {FourCC("Enve"), 7},
                   {FourCC("Extr"), 15}, {kFillGradient, 2},   {kFillHatch, 4},      {kParallelLines, 5},
                   {FourCC("QkTW"), 25}, {FourCC("QkTm"), 25}, {FourCC("sndT"), 11}, {FourCC("OLnk"), 6},
                   {kFillTexture, 10},   {FourCC("GrdM"), 3},  {FourCC("NGON"), 13}, {FourCC("SPIR"), 12},
                   {kGlowtube, 16},      {FourCC("TexU"), 17}, {FourCC("Edit"), 18}, {FourCC("clrM"), 19}};

using Codes = std::vector<OwnerCode>;
using Names = std::vector<std::string>;

int32_t NameOf(OwnerCode code) {
    const KnownTool* const known = std::ranges::find(kKnownTools, code, &KnownTool::code);
    return known == std::end(kKnownTools) ? kTextUnknownTool : known->name;
}

// Two codes of one known tool count once.
void RecordTool(OwnerCode code, Codes& missing) {
    const auto isSame = [code](OwnerCode other) {
        return other == code || (NameOf(code) != kTextUnknownTool && NameOf(other) == NameOf(code));
    };
    if (host->FindToolIndex(code) == -1 && std::ranges::none_of(missing, isSame)) missing.push_back(code);
}

void CheckObjectTools(ObjectRef object, Codes& missing) {
    const auto owner = OwnerCode(host->GetObjectInfo(object, kInfoOwner));
    if (host->GetObjectKind(object) == kObjKindTool && owner && owner != kOwnerPaint)
        RecordTool(owner, missing);
    for (const AttributeRef paint : {host->GetObjectFill(object), host->GetObjectPen(object)})
        if (const OwnerCode kind = host->GetFillKind(paint);
            kind == kFillGradient || kind == kFillTexture || kind == kFillHatch)
            RecordTool(kind, missing);
    const OwnerCode line = host->GetLineStyleKind(host->GetObjectLineStyle(object));
    if (line == kParallelLines || line == kGlowtube) RecordTool(line, missing);
}

// The longest first.
void SortToolsByName(Names& names) {
    std::ranges::sort(names, [](const std::string& first, const std::string& second) {
        return first.size() != second.size() ? first.size() > second.size() : first > second;
    });
}

uint8_t UnloadedToolsProc(HWND dialog, int32_t item, uint32_t message, void*) {
    if (message == kMsgDialogItemHit || message == kMsgDialogItemChanged) return item != kOKItem;
    if (message != kMsgDialogInit) return 0;
    const auto& names = *static_cast<Names*>(host->GetDialogUserData(dialog));
    for (const std::string& name : names)
        SendDlgItemMessageA(dialog, kListItem, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(name.c_str()));
    SendDlgItemMessageA(dialog, kListItem, LB_SETCURSEL, 0, 0);
    host->SetDialogItemText(dialog, kCountItem, std::to_string(names.size()).c_str());
    return 1;
}

void ShowUnloadedTools(const Codes& codes) {
    Names names;
    for (const OwnerCode code : codes) names.emplace_back(LoadResString(NameOf(code)).GetResString());
    SortToolsByName(names);
    if (!names.empty()) RunCheckDialog(kToolsDialog, UnloadedToolsProc, &names, kTextTitle);
}
} // namespace

void CheckUnloadedTools() {
    Codes missing;
    ForEachPlacedObject([&](ObjectRef object) { CheckObjectTools(object, missing); });
    ShowUnloadedTools(missing);
}

void CheckUnloadedTools(const CheckObjectListParams& list) {
    ShowUnloadedTools({list.codes, list.codes + std::max(list.count, 0)});
}
