// The links of one object, as the links module tells them.
#pragma once

#include "Core/API/Types.h"

#include <map>
#include <string>

struct UrlList {
    ObjectRef object = kNoObject;
    std::map<int32_t, std::string> byKey;
};

// Empty when the links module is missing or fails.
UrlList BuildUrlList(ObjectRef object);

// Null when there is no such link.
const char* FindUrl(const UrlList& list, int32_t key);
