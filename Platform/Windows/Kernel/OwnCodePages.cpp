#include "Platform/Windows/Kernel/OwnCodePages.h"

namespace {
// Letters that code page 1252 has, too, have the same places there, so that a word is found whichever of the
// two its letters are in. There is no room for six capitals: 1252 has È, É and Õ, and the code page below Ỷ,
// Ỹ and Ỵ.
constexpr std::u16string_view kVietnamese = u"ẠẮẰẶẤẦẨẬẼẸẾỀỂỄỆỐ"
                                            u"ỒỔỖỘỢỚỜỞỊỎỌỈỦŨỤỲ"
                                            u"Ẫắằặấầẩậẽẹếềểễệố"
                                            u"ồổỗỠƠộờởịỰỨỪỬơớƯ"
                                            u"ÀÁÂÃẢĂẳẵẲẴÊẺÌÍĨỳ"
                                            u"ĐứÒÓÔạỷừửÙÚỹỵÝỡư"
                                            u"àáâãảăữẫèéêẻìíĩỉ"
                                            u"đựòóôõỏọụùúũủýợỮ";

// The signs lie where code page 1252 has no letters, since the speller looks there for words. Documents keep
// these codes: what is added goes to a code page of its own.
constexpr std::u16string_view kFurther = u"ĈĉĊċĜĝĠġĤĥĦħĴĵŊŋ"
                                         u"ŜŝŦŧŬŭŴŵŶŷẀẁẂẃẄẅ"
                                         u"₀₁₂₃₄₅₆₇₈₉⁰⁴⁵⁶⁷⁸"
                                         u"⁹ⁿ⅓⅔⅛⅜⅝⅞₦₱₴₸₹₺₽₫"
                                         u"ǍǎǏǐǑǒǓǔỶǖỸǘỴǚǛǜ"
                                         u"ƏəẞʻǤǥǦǧǨǩǮǯƷʒﬁﬂ"
                                         u"ӘәҒғҚқҢңӨөҰұҮүҺһ"
                                         u"ҖҗҘҙҠҡҪҫҲҳҶҷӢӣӮӯ";
static_assert(kVietnamese.size() == 0x80 && kFurther.size() == 0x80);
} // namespace

std::u16string_view OwnLetters(unsigned codePage) {
    return codePage == kVietnameseCodePage ? kVietnamese
           : codePage == kFurtherCodePage  ? kFurther
                                           : std::u16string_view();
}
