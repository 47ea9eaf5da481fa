// Where URLs are kept. An object has its own in a link of the host's; those of texts stand in a record of the
// document, and runs name them by number.
#pragma once

#include "Core/API/Links.h"

#include <string>
#include <vector>

// Empty for none.
std::string ObjectUrl(ObjectRef object);
std::string TextUrl(int32_t linkId);

Status KeepTextUrl(const std::string& url);
Status AttachUrl(const std::string& url);
void PassOnTextUrl(ObjectRef text, ObjectRef heir);
void GiveUrlsToCopies(const LinkMessageParams& copies);

struct TextLinkArea {
    int32_t linkId;
    std::vector<ZVFixedPoint> path;
};

// One for each line of each linked run, on the page. Letters on a path without a link of their own have 0.
std::vector<TextLinkArea> FindTextLinkAreas(ObjectRef text);
std::vector<TextLinkArea> FindPathTextAreas(ObjectRef pathText);
bool IsPathText(ObjectRef object);
