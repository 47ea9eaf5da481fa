#include "Platform/Host/Ground/HostText.h"

#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Kernel/CodePages.h"

unsigned TextCodePage() {
    constexpr unsigned kJapaneseCodePage = 932;
    return hostGlobals && hostGlobals->doubleByteSystem ? kJapaneseCodePage : kWesternCodePage;
}

std::string ToHostText(const std::string& text) {
    return IsUTF8(text) ? FromUnicode(FromUTF8(text), TextCodePage()) : text;
}

std::string FromHostText(const std::string& text) {
    return IsUTF8(text) ? text : ToUTF8(ToUnicode(text, TextCodePage()));
}
