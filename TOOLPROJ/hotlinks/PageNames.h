// A link to a page holds the page's name. The document keeps the names that its pages had, so that such links
// still lead there once a page is renamed.
#pragma once

#include <string>

void KeepFormerName(const std::string& former, const std::string& present);

// The present name of the page that had this one, unless another page has it now; else the URL itself.
std::string PresentUrl(const std::string& url);
