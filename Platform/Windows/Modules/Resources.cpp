#include "Platform/Windows/Modules/Resources.h"

#include "Platform/Windows/Kernel/CodePages.h"

#include <algorithm>
#include <cstring>

static std::u16string InCapitals(std::u16string text) {
    for (char16_t& character : text)
        if (character >= 'a' && character <= 'z') character -= 'a' - 'A';
    return text;
}

ResourceName::ResourceName(const char* name) {
    if (reinterpret_cast<uintptr_t>(name) < 0x10000)
        number = uint16_t(reinterpret_cast<uintptr_t>(name));
    else if (name[0] == '#')
        number = uint16_t(std::atoi(name + 1));
    else
        text = InCapitals(ToUnicode(name));
}

namespace {
// Reads the header of one resource; what lies past the end reads as 0 and marks the reader as damaged.
class Reader {
public:
    explicit Reader(std::span<const std::byte> bytes) : bytes(bytes) {}

    template <class Number> Number Next() {
        Number number = 0;
        if (bytes.size() - position < sizeof number) {
            damaged = true;
            position = bytes.size();
        } else {
            std::memcpy(&number, &bytes[position], sizeof number);
            position += sizeof number;
        }
        return number;
    }
    ResourceName NextName() {
        constexpr uint16_t kNumberFollows = 0xFFFF;
        ResourceName name;
        uint16_t unit = Next<uint16_t>();
        if (unit == kNumberFollows) {
            name.number = Next<uint16_t>();
            return name;
        }
        for (; unit != 0; unit = Next<uint16_t>()) name.text.push_back(unit);
        name.text = InCapitals(name.text);
        return name;
    }
    bool Damaged() const { return damaged; }

private:
    std::span<const std::byte> bytes;
    size_t position = 0;
    bool damaged = false;
};

size_t Aligned(size_t size) {
    return (size + 3) & ~size_t(3);
}
} // namespace

bool Resources::Read(std::vector<std::byte> file) {
    bytes = std::move(file);
    resources.clear();
    std::span<const std::byte> left = bytes;
    while (!left.empty()) {
        Reader header(left);
        const size_t dataSize = header.Next<uint32_t>();
        const size_t headerSize = header.Next<uint32_t>();
        Resource resource;
        resource.type = header.NextName();
        resource.name = header.NextName();
        if (header.Damaged() || headerSize > left.size() || dataSize > left.size() - headerSize) {
            resources.clear();
            return false;
        }
        resource.data = left.subspan(headerSize, dataSize);
        // Each file begins with an empty entry of type 0.
        if (resource.type != ResourceName()) resources.push_back(std::move(resource));
        left = left.subspan(std::min(Aligned(headerSize + dataSize), left.size()));
    }
    std::stable_sort(resources.begin(), resources.end(), [](const Resource& a, const Resource& b) {
        return std::tie(a.type, a.name) < std::tie(b.type, b.name);
    });
    return true;
}

int Resources::Find(const ResourceName& type, const ResourceName& name) const {
    const auto found = std::lower_bound(resources.begin(), resources.end(), std::tie(type, name),
                                        [](const Resource& resource, const auto& wanted) {
                                            return std::tie(resource.type, resource.name) < wanted;
                                        });
    return found != resources.end() && found->type == type && found->name == name
               ? int(found - resources.begin())
               : -1;
}
