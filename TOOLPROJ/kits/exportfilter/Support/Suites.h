// The suites that filters use, acquired when they are first asked for and held until the message ends.
#pragma once

#include <cstdint>
#include <string>

enum FilterSuite {
    kProgressFilterSuite = 1,
    kImageIOFilterSuite,
    kPropertiesFilterSuite,
    kPictureUrlFilterSuite,
    kRegisteredUserFilterSuite,
};

// Null when nobody provides it.
const void* GetFilterSuite(FilterSuite suite);
void ReleaseFilterSuite(FilterSuite suite);
void ReleaseFilterSuites();

enum DocumentProperty {
    kDocumentTitle = 1,
    kDocumentSubject,
    kDocumentAuthor,
    kDocumentCompany,
    kDocumentKeywords,
    kDocumentComments,
    kDocumentLastAuthor,
    kDocumentRevision,
};

// Empty when the document has none, or it is no text.
std::string GetDocumentProperty(DocumentProperty property);
