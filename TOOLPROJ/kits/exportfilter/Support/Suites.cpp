#include "TOOLPROJ/kits/exportfilter/Support/Suites.h"

#include "Core/API/ImageIOSuite.h"
#include "Core/API/ZVTOOL.h"

#include <iterator>
#include <utility>

namespace {
constexpr int32_t kSuiteVersion = 1;

// In the order of FilterSuite.
struct {
    const char* name;
    const void* table = nullptr;
} suites[] = {
    {"KT Progress Suite"},       {kImageIOSuite},           {"KTR ZV Document Properties Suite"},
    {"KTRZVPict Url Eng Suite"}, {"KTR ZV Reg User Suite"},
};

constexpr int32_t kSummary = 1, kDocumentSummary = 2;

// In the order of DocumentProperty.
constexpr struct {
    int32_t set, id;
} kProperties[] = {
    {kSummary, kPropertyTitle},           {kSummary, kPropertySubject},  {kSummary, kPropertyAuthor},
    {kDocumentSummary, kPropertyCompany}, {kSummary, kPropertyKeywords}, {kSummary, kPropertyComments},
    {kSummary, kPropertyLastAuthor},      {kSummary, kPropertyRevision},
};
} // namespace

const void* GetFilterSuite(FilterSuite suite) {
    auto& [name, table] = suites[suite - 1];
    if (!table && host->GetBasicSuite()->AcquireSuite(name, kSuiteVersion, &table) != kNoError)
        table = nullptr;
    return table;
}

void ReleaseFilterSuite(FilterSuite suite) {
    auto& [name, table] = suites[suite - 1];
    if (std::exchange(table, nullptr)) host->GetBasicSuite()->ReleaseSuite(name, kSuiteVersion);
}

void ReleaseFilterSuites() {
    for (int suite = std::size(suites); suite > 0; --suite) ReleaseFilterSuite(FilterSuite(suite));
}

std::string GetDocumentProperty(DocumentProperty property) {
    constexpr int32_t kTextType = 30;
    const auto* suite = static_cast<const DocumentPropertiesSuite*>(GetFilterSuite(kPropertiesFilterSuite));
    const auto [setNumber, id] = kProperties[property - 1];
    PropertySetRef set;
    int32_t type = 0, size = 0;
    char text[1024];
    const bool isRead = suite && suite->OpenDocumentPropertySet(setNumber, &set) == kNoError &&
                        suite->GetDocumentPropertyInfo(set, id, &type, &size) == kNoError &&
                        type == kTextType &&
                        suite->ReadDocumentPropertyString(set, id, text, sizeof text) == kNoError;
    return isRead ? text : "";
}
