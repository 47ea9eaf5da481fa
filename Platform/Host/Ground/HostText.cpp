#include "Platform/Host/Ground/HostText.h"

#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Kernel/CodePages.h"

unsigned TextCodePage() {
    constexpr unsigned kJapaneseCodePage = 932;
    return hostGlobals && hostGlobals->doubleByteSystem ? kJapaneseCodePage : kWesternCodePage;
}

std::string ToHostText(const std::string& text) {
    return IsUTF8(text) ? NameFromUTF8(text) : text;
}

std::string FromHostText(const std::string& text) {
    return NameToUTF8(text, TextCodePage());
}

size_t GiveName(const std::string& name, char* buffer, size_t room) {
    const std::string text = CutName(ToHostText(name), room);
    buffer[text.copy(buffer, text.size())] = 0;
    return text.size();
}
