// Where URLs are kept. An object has its own in a link of the host's; runs of text name theirs by number.
#pragma once

#include "Core/API/Links.h"

#include <string>
#include <string_view>
#include <vector>

// Empty for none.
std::string ObjectUrl(ObjectRef object);
std::string TextUrl(int32_t linkId);

// The number that a URL has where none has taken it, and the one that it gets, which is that or a later one.
int32_t FirstNumberOf(std::string_view url);
int32_t KeepTextUrl(const std::string& url, int32_t firstNumber);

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
