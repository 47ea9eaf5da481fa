#include "Platform/Windows/Kernel/VietnameseLetters.h"

#include <cstdint>
#include <string_view>

namespace {
// From 0x80 on. Letters that code page 1252 has, too, have the same places there, so that a word is found
// whichever of the two its letters are in. È, É and Õ left theirs to letters that no other code page has.
constexpr std::u16string_view kLetters = u"ẠẮẰẶẤẦẨẬẼẸẾỀỂỄỆỐ"
                                         u"ỒỔỖỘỢỚỜỞỊỎỌỈỦŨỤỲ"
                                         u"Ẫắằặấầẩậẽẹếềểễệố"
                                         u"ồổỗỠƠộờởịỰỨỪỬơớƯ"
                                         u"ÀÁÂÃẢĂẳẵẲẴÊẺÌÍĨỳ"
                                         u"ĐứÒÓÔạỷừửÙÚỹỵÝỡư"
                                         u"àáâãảăữẫỶỸêẻìíĩỉ"
                                         u"đựòóôỴỏọụùúũủýợỮ";
static_assert(kLetters.size() == 0x80);
} // namespace

char VietnameseCharacter(char16_t letter) {
    if (letter < 0x80) return char(letter);
    const size_t place = kLetters.find(letter);
    return place == kLetters.npos ? '?' : char(0x80 + place);
}

char16_t VietnameseLetter(char character) {
    const uint8_t code = uint8_t(character);
    return code < 0x80 ? char16_t(code) : kLetters[code - 0x80];
}
