// Where URLs are kept. An object has its own in a link of the host's; those of texts stand in a record of the
// document, and runs name them by number.
#pragma once

#include "Core/API/Links.h"

#include <string>
#include <vector>

// Empty for none.
std::string ObjectUrl(ObjectRef object);
std::string TextUrl(int32_t linkId);

Status AttachUrl(const std::string& url);
void GiveUrlsToCopies(const LinkMessageParams& copies);

struct TextLinkArea {
    int32_t linkId;
    std::vector<ZVFixedPoint> path;
};

// One for each line of each linked run, on the page.
std::vector<TextLinkArea> FindTextLinkAreas(ObjectRef text);
