#include "TOOLPROJ/PDF/Filter/Document.h"

#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/PDF/Filter/PdfFilter.h"
#include "TOOLPROJ/PDF/Objects/PdfErrors.h"
#include "TOOLPROJ/kits/exportfilter/Support/Suites.h"
#include "TOOLPROJ/kits/exportfilter/Walk/PageWalk.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <ctime>
#include <utility>

namespace {
// Readers take the bytes above ASCII for those of another code page, so such a text is written in Unicode.
void SetText(CPdfDictionary& info, NameId key, const std::string& text) {
    if (std::ranges::all_of(text, [](uint8_t byte) { return byte < 0x80; })) return info.SetString(key, text);
    const std::u16string wide = FromUTF8(NameToUTF8(text));
    info.Set<CPdfString>(key, std::u16string_view(wide));
}

void FillInfo(CPdfDictionary& info) {
    constexpr std::pair<DocumentProperty, NameId> kProperties[] = {{kDocumentAuthor, "Author"_name},
                                                                   {kDocumentTitle, "Title"_name},
                                                                   {kDocumentSubject, "Subject"_name},
                                                                   {kDocumentKeywords, "Keywords"_name}};
    info.SetString("Creator"_name, "ORVANE 7 tool modules");
    info.SetString("Producer"_name, "Kestro PDF Filter 1.2.1.0 (Win)");
    for (const auto& [property, key] : kProperties)
        if (const std::string text = GetDocumentProperty(property); !text.empty()) SetText(info, key, text);

    const std::time_t now = std::time(nullptr);
    std::tm local;
    char date[32];
    if (localtime_r(&now, &local) && std::strftime(date, sizeof date, "D:%Y%m%d%H%M%S", &local))
        info.SetString("CreationDate"_name, date);
}
} // namespace

bool CPdfDocument::Open() {
    if (!file.Create(false)) return false;
    file.WriteTextItem("%PDF-1.2", true);
    file.WriteTextItem("%\xA9\x9E\xED\x9D\xAE", true); // tells whoever copies the file that it is no text

    info = &objectTable.RegisterObject<CPdfDictionary>();
    FillInfo(*info);
    catalog = &objectTable.RegisterObject<CPdfDictionary>();
    pageRoot = &objectTable.RegisterObject<CPdfPageNode>();
    pageRoot->InitNewNode(nullptr, objectTable);
    catalog->SetReference("Pages"_name, *pageRoot);
    catalog->SetNameId("Type"_name, "Catalog"_name);
    return objectTable.WriteObject(*info) && objectTable.WriteObject(*catalog);
}

bool CPdfDocument::ConvertPage(int32_t number, ExportFileParams&, void*& pageObject) {
    CPdfPageNode& page = pageRoot->NewPage(objectTable);
    pageObject = &page;
    SelectPage(number);
    page.SetMediaBox(GetPageBox(true));
    filter.BindPage(&page);
    const bool isDrawn = ExportPage();
    filter.BindPage(nullptr);
    return isDrawn || PushError(kErrorDrawPage);
}

bool CPdfDocument::SavePage(int32_t, void* pageObject) {
    constexpr double kObjects = 3; // the page, its contents and their length
    const ReplacedValue counting(
        objectTable.onWritten, [this, written = 0]() mutable { filter.ShowSavedPart(++written / kObjects); });
    return objectTable.WriteObject(*static_cast<CPdfPageNode*>(pageObject)) && !file.HasFailed();
}

void CPdfDocument::ReleasePageObject(void*& pageObject) {
    objectTable.Release(*static_cast<CPdfPageNode*>(std::exchange(pageObject, nullptr)));
}

bool CPdfDocument::WriteAndClose() {
    return objectTable.WriteEnd(*catalog, *info) && file.Close();
}
