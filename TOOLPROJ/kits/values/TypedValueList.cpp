#include "TOOLPROJ/kits/values/TypedValueList.h"

#include <algorithm>

Status CTypedValueList::AppendValueListItem(std::unique_ptr<CTypedValue>& item) {
    const Status status = WithMemory([&] { items.push_back(std::move(item)); });
    capacity = std::max(capacity, int32_t(items.size()));
    return status;
}

CTypedValue* CTypedValueList::GetValueListItem(uint32_t index) const {
    return index < items.size() ? items[index].get() : nullptr;
}

CTypedValue* CTypedValueList::FindValueListItem(int32_t wantedKind, int32_t* index) const {
    const auto found = std::ranges::find_if(
        items, [wantedKind](const auto& item) { return (item ? item->GetValueKind() : 0) == wantedKind; });
    *index = found == items.end() ? -1 : int32_t(found - items.begin());
    return found == items.end() ? nullptr : found->get();
}

bool CTypedValueList::RemoveValueListItems(uint32_t start, uint32_t end) {
    if (start > end || end >= items.size()) return false;
    const auto first = items.begin() + start, last = items.begin() + end + 1;
    if (std::any_of(first, last, [](const auto& item) { return !item; })) return false;
    items.erase(first, last);
    return true;
}
