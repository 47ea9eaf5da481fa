// A compiled resource script (.res) in memory.
#pragma once

#include "Platform/Windows/Types.h"

#include <span>
#include <string>
#include <tuple>
#include <vector>

namespace loader {

// A resource's type or name: a text in capitals, or a number.
struct ResourceKey {
    std::u16string text;
    uint16_t number = 0;

    ResourceKey() = default;
    explicit ResourceKey(uint16_t number) : number(number) {}
    // A text pointer, one that holds a number, or a text such as "#100".
    explicit ResourceKey(const char* name);

    // Named ones come before numbered ones.
    friend bool operator<(const ResourceKey& a, const ResourceKey& b) {
        return std::make_tuple(a.text.empty(), a.text, a.number) <
               std::make_tuple(b.text.empty(), b.text, b.number);
    }
    friend bool operator==(const ResourceKey&, const ResourceKey&) = default;
};

struct Resource {
    ResourceKey type, name;
    std::span<const std::byte> data;
};

class Resources {
public:
    Resources() = default;
    Resources(Resources&&) = default;
    Resources& operator=(Resources&&) = default;

    // Finds what is in a .res file, whose bytes stay in their place. False when they are damaged, and then
    // there are no resources.
    bool Read(std::span<const std::byte> file);

    // Sorted by type, then by name.
    const std::vector<Resource>& All() const { return resources; }
    // The place in All, or -1.
    int Find(const ResourceKey& type, const ResourceKey& name) const;

private:
    std::vector<Resource> resources;
};

// The data of a loaded module's resource, under the numbers that Windows has for its kinds; empty when there
// is none.
enum ResourceKind {
    kCursorPart = 1,
    kBitmap,
    kIconPart,
    kMenu,
    kDialog,
    kStringTable,
    kAccelerators = 9,
    kCursor = 12,
    kIcon = 14
};
std::span<const std::byte> FindResourceData(HMODULE module, ResourceKind kind, const char* name);

} // namespace loader
