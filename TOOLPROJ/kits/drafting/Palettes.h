// What the palettes that work on the selection by numbers have in common.
#pragma once

#include "Core/API/ObjectItems.h"
#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/User.h"

#include <initializer_list>
#include <vector>

namespace drafting {

using Items = std::initializer_list<int32_t>;

inline void ShowItems(HWND dialog, Items items, bool isShown) {
    for (const int32_t item : items) (isShown ? host->ShowDialogItem : host->HideDialogItem)(dialog, item);
}

inline void EnableItems(HWND dialog, Items items, bool isEnabled) {
    for (const int32_t item : items)
        (isEnabled ? host->EnableDialogItem : host->DisableDialogItem)(dialog, item);
}

// A number field that keeps its value within its limits.
inline void AddLimitedField(HWND dialog, int32_t item, NumberItemKind kind, int32_t minimum, int32_t maximum,
                            int16_t decimals = -1, Fixed* place = nullptr) {
    const DialogItemSpec spec{int16_t(item), kind, minimum * kFixedOne, maximum * kFixedOne, kFixedOne,
                              decimals,      place};
    host->AddNumberItem(dialog, &spec);
    SendMessageA(host->GetDialogItemWindow(dialog, item), kItemLimitItself, 0, 0);
}

inline std::vector<ObjectRef> MembersOf(ObjectRef group) {
    std::vector<ObjectRef> members(size_t(host->CountMembers(group)));
    for (size_t i = 0; i < members.size(); ++i) members[i] = host->GetMember(group, int32_t(i));
    return members;
}

// The object itself, or what a group or the selection holds at any depth, without the groups.
inline void AddLeaves(ObjectRef object, std::vector<ObjectRef>& leaves) {
    if (host->GetObjectKind(object) != kObjKindGroup) return leaves.push_back(object);
    for (const ObjectRef member : MembersOf(object)) AddLeaves(member, leaves);
}
inline std::vector<ObjectRef> LeavesOf(ObjectRef object) {
    std::vector<ObjectRef> leaves;
    AddLeaves(object, leaves);
    return leaves;
}

// A line's ends on the page.
inline LineData PlacedEndsOf(ObjectRef line) {
    const auto* data = static_cast<const LineData*>(host->GetObjectData(line));
    LineData ends = data ? *data : LineData{};
    if (Matrix matrix; host->GetObjectMatrix(line, &matrix)) {
        host->TransformPoint(&ends.start, &matrix);
        host->TransformPoint(&ends.end, &matrix);
    }
    return ends;
}

} // namespace drafting
