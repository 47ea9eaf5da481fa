#include "Platform/Windows/User/DialogTemplate.h"

#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/Modules/ResourceReader.h"

#include <utility>

namespace user {
namespace {
// A text, or the number of a resource as "#100".
std::string NextName(loader::ResourceReader& reader) {
    constexpr uint16_t kNumberFollows = 0xFFFF;
    const uint16_t first = reader.Next();
    if (first == kNumberFollows) return "#" + std::to_string(reader.Next());
    return first ? FromUnicode(char16_t(first) + reader.NextText()) : std::string();
}

std::string NextClassName(loader::ResourceReader& reader) {
    constexpr const char* kNames[] = {"Button", "Edit", "Static", "ListBox", "ScrollBar", "ComboBox"};
    constexpr int kFirstNumber = 0x80;
    const std::string name = NextName(reader);
    const int place = name.starts_with('#') ? std::atoi(&name[1]) - kFirstNumber : -1;
    return place >= 0 && place < int(std::size(kNames)) ? kNames[place] : name;
}

template <class Template> void ReadPlace(loader::ResourceReader& reader, Template& read) {
    read.x = reader.Next<int16_t>();
    read.y = reader.Next<int16_t>();
    read.width = reader.Next<int16_t>();
    read.height = reader.Next<int16_t>();
}

DialogItemTemplate ReadItem(loader::ResourceReader& reader, bool isExtended) {
    DialogItemTemplate item;
    reader.Align();
    if (isExtended) reader.Next<uint32_t>(); // help
    item.style = reader.Next<uint32_t>();
    item.extendedStyle = reader.Next<uint32_t>();
    if (isExtended) std::swap(item.style, item.extendedStyle);
    ReadPlace(reader, item);
    item.id = isExtended ? reader.Next<int32_t>() : reader.Next<uint16_t>();
    item.className = NextClassName(reader);
    item.text = NextName(reader);
    size_t size = reader.Next();
    if (size > 0 && !isExtended) size -= sizeof(uint16_t); // counts itself
    for (size_t i = 0; i < size && !reader.Damaged(); i++) item.data.push_back(reader.Next<std::byte>());
    return item;
}
} // namespace

std::optional<DialogTemplate> ReadDialogTemplate(std::span<const std::byte> data) {
    constexpr uint32_t kExtended = 0xFFFF0001;
    DialogTemplate dialog;
    loader::ResourceReader reader(data);
    dialog.style = reader.Next<uint32_t>();
    const bool isExtended = dialog.style == kExtended;
    if (isExtended) reader.Next<uint32_t>(); // help
    dialog.extendedStyle = reader.Next<uint32_t>();
    if (isExtended) dialog.style = reader.Next<uint32_t>();
    const int count = reader.Next();
    ReadPlace(reader, dialog);
    dialog.menu = NextName(reader);
    dialog.className = NextName(reader);
    dialog.text = FromUnicode(reader.NextText());
    if (dialog.style & DS_SETFONT) {
        dialog.pointSize = reader.Next();
        if (isExtended) {
            dialog.weight = reader.Next();
            dialog.italic = reader.Next<uint8_t>();
            reader.Next<uint8_t>(); // character set
        }
        dialog.face = FromUnicode(reader.NextText());
    }
    for (int i = 0; i < count && !reader.Damaged(); i++) dialog.items.push_back(ReadItem(reader, isExtended));
    if (reader.Damaged()) return std::nullopt;
    return dialog;
}
} // namespace user
