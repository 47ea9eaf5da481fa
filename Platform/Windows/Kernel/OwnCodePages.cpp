#include "Platform/Windows/Kernel/OwnCodePages.h"

#include <string>

namespace {
// Letters that code page 1252 has, too, have the same places there, so that a word is found whichever of the
// two its letters are in. È, É and Õ left theirs to letters that no other code page has, small ones and
// capitals, since a text in capitals finds those only in the code page of its small letters.
constexpr std::u16string_view kVietnamese = u"ẠẮẰẶẤẦẨẬẼẸẾỀỂỄỆỐ"
                                            u"ỒỔỖỘỢỚỜỞỊỎỌỈỦŨỤỲ"
                                            u"Ẫắằặấầẩậẽẹếềểễệố"
                                            u"ồổỗỠƠộờởịỰỨỪỬơớƯ"
                                            u"ÀÁÂÃẢĂẳẵẲẴÊẺÌÍĨỳ"
                                            u"ĐứÒÓÔạỷừửÙÚỹỵÝỡư"
                                            u"àáâãảăữẫỶỸêẻìíĩỉ"
                                            u"đựòóôỴỏọụùúũủýợỮ";

// The signs lie where code page 1252 has no letters, since the speller looks there for words. Documents keep
// these codes: what is added goes to a code page of its own.
constexpr std::u16string_view kFurther = u"ĈĉĊċĜĝĠġĤĥĦħĴĵŊŋ"
                                         u"ŜŝŦŧŬŭŴŵŶŷẀẁẂẃẄẅ"
                                         u"₀₁₂₃₄₅₆₇₈₉⁰⁴⁵⁶⁷⁸"
                                         u"⁹ⁿ⅓⅔⅛⅜⅝⅞₦₱₴₸₹₺₽₫"
                                         u"ǍǎǏǐǑǒǓǔǕǖǗǘǙǚǛǜ"
                                         u"ƏəẞʻǤǥǦǧǨǩǮǯƷʒﬁﬂ"
                                         u"ӘәҒғҚқҢңӨөҰұҮүҺһ"
                                         u"ҖҗҘҙҠҡҪҫҲҳҶҷӢӣӮӯ";
static_assert(kVietnamese.size() == 0x80 && kFurther.size() == 0x80);

// Has all small letters, each in the place where a text has it.
const std::u16string& VietnameseKeys() {
    static const std::u16string letters = [] {
        std::u16string keys(kVietnamese);
        for (const char16_t letter : {u'è', u'é', u'õ'}) keys[letter - 0x80u] = letter;
        return keys;
    }();
    return letters;
}
} // namespace

std::u16string_view OwnLetters(unsigned codePage) {
    return codePage == kVietnameseCodePage       ? kVietnamese
           : codePage == kVietnameseKeysCodePage ? VietnameseKeys()
           : codePage == kFurtherCodePage        ? kFurther
                                                 : std::u16string_view();
}
