#include "Platform/Host/Ground/Tools/PropertyLists.h"

#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Build.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Windows/Modules.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <optional>
#include <strings.h>

namespace {
void (*noteFilter)(PluginRef filter) = [](PluginRef) {};

struct PropertyLists {
    std::deque<PropertyList> all; // a reference is the number of its first list, from 1
};

// Reads the little-endian values of a resource; what lies behind its end reads as zeros and makes it damaged.
class ListReader {
public:
    explicit ListReader(std::string data) : data(std::move(data)) {}

    int32_t Number(size_t size) {
        const std::string bytes = Bytes(size);
        uint32_t number = 0;
        for (size_t i = size; i-- > 0;) number = number << 8 | uint8_t(bytes[i]);
        return int32_t(number);
    }
    std::string Bytes(size_t size) {
        if (size > data.size() - at) {
            isDamaged = true;
            return std::string(size < data.size() ? size : 0, '\0').append(8, '\0');
        }
        at += size;
        return data.substr(at - size, size);
    }
    bool IsDamaged() const { return isDamaged; }

private:
    std::string data;
    size_t at = 0;
    bool isDamaged = false;
};

std::string LengthPrefixed(const std::string& data) {
    return data.empty() ? data : data.substr(1, uint8_t(data[0]));
}

int32_t NumberIn(const std::string& data, size_t size) {
    return ListReader(data).Number(size);
}

void Take(PropertyList& list, OwnerCode key, const std::string& data) {
    switch (key) {
    case FourCC("kind"):
        list.kind = OwnerCode(NumberIn(data, 4));
        break;
    case FourCC("name"):
        list.name = LengthPrefixed(data);
        break;
    case FourCC("catg"):
        list.category = LengthPrefixed(data);
        break;
    case FourCC("help"):
        list.help = LengthPrefixed(data);
        break;
    case FourCC("mgrp"):
        list.menuGroup = NumberIn(data, 4);
        break;
    case FourCC("icon"):
        list.picture = NumberIn(data, 4);
        break;
    case FourCC("oflt"):
        list.flags = NumberIn(data, 4);
        break;
    case FourCC("undo"):
        list.undoText = int16_t(NumberIn(data, 2));
        break;
    case FourCC("redo"):
        list.redoText = int16_t(NumberIn(data, 2));
        break;
    case FourCC("mode"):
        if (data.size() >= 2) list.modes = uint16_t(uint8_t(data[0]) << 8 | uint8_t(data[1]));
        break;
    default:
        break;
    }
}

std::optional<PropertyList> ReadPropertyList(int16_t toolIndex, int32_t id) {
    const HINSTANCE module = ModuleInstance(toolIndex);
    const HRSRC resource = FindResourceA(module, MAKEINTRESOURCEA(WORD(id)), "PIPL");
    if (!resource) return {};
    const void* data = LockResource(LoadResource(module, resource));
    ListReader reader({static_cast<const char*>(data), SizeofResource(module, resource)});

    PropertyList list;
    list.toolIndex = toolIndex;
    list.id = id;
    const bool isKnownLayout = reader.Number(2) == 1 && reader.Number(4) == 0;
    int32_t count = reader.Number(4);
    if (!isKnownLayout) return {};
    for (; count > 0 && !reader.IsDamaged(); --count) {
        reader.Number(4); // the vendor
        const OwnerCode key = OwnerCode(reader.Number(4));
        reader.Number(4);
        const uint32_t size = uint32_t(reader.Number(4));
        const std::string value = reader.Bytes(size);
        reader.Bytes(-size % 4);
        Take(list, key, value);
    }
    if (reader.IsDamaged()) return {};
    return list;
}

PropertyListRangeRef RegisterPiplRange(int16_t toolIndex, int32_t first, int32_t last) {
    auto& all = State<PropertyLists>().all;
    const size_t before = all.size();
    for (int32_t id = first; id <= last; ++id) {
        std::optional<PropertyList> list = ReadPropertyList(toolIndex, id);
        if (!list) {
            all.resize(before);
            return {};
        }
        all.push_back(std::move(*list));
    }
    for (size_t i = before; i < all.size(); ++i)
        if (all[i].kind == kFilterList) noteFilter({int32_t(i + 1)});
    return {first <= last ? int32_t(before + 1) : 0};
}

PluginRef FindFilter(auto isWanted) {
    const auto& all = State<PropertyLists>().all;
    for (size_t i = 0; i < all.size(); ++i)
        if (all[i].kind == kFilterList && ModuleCode(all[i].toolIndex) && isWanted(all[i]))
            return {int32_t(i + 1)};
    return {};
}

PluginRef FindPluginById(int32_t propertyListId) {
    return FindFilter([propertyListId](const PropertyList& list) { return list.id == propertyListId; });
}
} // namespace

const PropertyList* FindPropertyList(PropertyListRangeRef reference) {
    const auto& all = State<PropertyLists>().all;
    const size_t place = size_t(reference.value) - 1;
    return place < all.size() ? &all[place] : nullptr;
}

const PropertyList* FindPropertyList(PluginRef reference) {
    return FindPropertyList(PropertyListRangeRef{reference.value});
}

void TakeNewFilters(void (*take)(PluginRef filter)) {
    noteFilter = take;
}

std::vector<const PropertyList*> AllFilters() {
    std::vector<const PropertyList*> filters;
    for (const PropertyList& list : State<PropertyLists>().all)
        if (list.kind == kFilterList && ModuleCode(list.toolIndex)) filters.push_back(&list);
    return filters;
}

void RegisterHiddenFilters() {
    for (const int16_t module : LoadedModules()) {
        const auto add = [](HMODULE, const char*, char* name, LPARAM data) -> BOOL {
            const auto toolIndex = int16_t(data);
            const auto id = int32_t(reinterpret_cast<uintptr_t>(name));
            const bool isKnown =
                std::ranges::any_of(State<PropertyLists>().all, [&](const PropertyList& list) {
                    return list.toolIndex == toolIndex && list.id == id;
                });
            std::optional<PropertyList> list = ReadPropertyList(toolIndex, id);
            if (!isKnown && list && list->kind == kFilterList && GetPluginEntry(*list))
                State<PropertyLists>().all.push_back(std::move(*list));
            return TRUE;
        };
        EnumResourceNamesA(ModuleInstance(module), "PIPL", add, module);
    }
}

PluginRef FindFilterByName(const std::string& name) {
    const std::string wanted = name.substr(0, name.find("..."));
    return FindFilter([&wanted](const PropertyList& list) {
        return strcasecmp(list.PlainName().c_str(), wanted.c_str()) == 0;
    });
}

FARPROC GetPluginEntry(const PropertyList& list) {
    PluginEntryRequest request{list.id, nullptr};
    CallTool(list.toolIndex, nullptr, kMsgGetPluginEntry, &request);
    return request.entry;
}

void BuildPropertyLists(ToolProcs& procs) {
    procs.RegisterPiplRange = RegisterPiplRange;
    procs.FindPluginById = FindPluginById;
}
