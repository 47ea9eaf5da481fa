#include "Platform/Windows/Modules/Resources.h"

#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/Modules/ResourceReader.h"

#include <algorithm>

namespace loader {
static std::u16string InCapitals(std::u16string text) {
    for (char16_t& character : text)
        if (character >= 'a' && character <= 'z') character -= 'a' - 'A';
    return text;
}

ResourceKey::ResourceKey(const char* name) {
    if (reinterpret_cast<uintptr_t>(name) < 0x10000)
        number = uint16_t(reinterpret_cast<uintptr_t>(name));
    else if (name[0] == '#')
        number = uint16_t(std::atoi(name + 1));
    else
        text = InCapitals(ToUnicode(name));
}

namespace {
ResourceKey NextName(ResourceReader& reader) {
    constexpr uint16_t kNumberFollows = 0xFFFF;
    ResourceKey name;
    const uint16_t first = reader.Next();
    if (first == kNumberFollows)
        name.number = reader.Next();
    else if (first != 0)
        name.text = InCapitals(char16_t(first) + reader.NextText());
    return name;
}

size_t Aligned(size_t size) {
    return (size + 3) & ~size_t(3);
}
} // namespace

bool Resources::Read(std::span<const std::byte> file) {
    constexpr size_t kSmallestHeader = 32;
    resources.clear();
    std::span<const std::byte> left = file;
    while (!left.empty()) {
        ResourceReader header(left);
        const size_t dataSize = header.Next<uint32_t>();
        const size_t headerSize = header.Next<uint32_t>();
        Resource resource;
        resource.type = NextName(header);
        resource.name = NextName(header);
        if (header.Damaged() || headerSize < kSmallestHeader || headerSize > left.size() ||
            dataSize > left.size() - headerSize) {
            resources.clear();
            return false;
        }
        resource.data = left.subspan(headerSize, dataSize);
        // Each file begins with an empty entry of type 0.
        if (resource.type != ResourceKey()) resources.push_back(std::move(resource));
        left = left.subspan(std::min(Aligned(headerSize + dataSize), left.size()));
    }
    const auto comesBefore = [](const Resource& a, const Resource& b) {
        return std::tie(a.type, a.name) < std::tie(b.type, b.name);
    };
    if (!std::is_sorted(resources.begin(), resources.end(), comesBefore))
        std::stable_sort(resources.begin(), resources.end(), comesBefore);
    return true;
}

int Resources::Find(const ResourceKey& type, const ResourceKey& name) const {
    const auto found = std::lower_bound(resources.begin(), resources.end(), std::tie(type, name),
                                        [](const Resource& resource, const auto& wanted) {
                                            return std::tie(resource.type, resource.name) < wanted;
                                        });
    return found != resources.end() && found->type == type && found->name == name
               ? int(found - resources.begin())
               : -1;
}
} // namespace loader
