#include "TOOLPROJ/kits/tools/Names.h"

#include "Core/API/ObjectMessages.h"
#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <string_view>

namespace {
// Texts of the host.
constexpr int32_t kToolObject = 10110, kGroupBegin = 10112, kOtherObject = 10113, kGroupEnd = 10114;
constexpr struct {
    int16_t kind;
    int32_t text;
} kKindNames[] = {{2, 10101}, {3, 10102}, {4, 10103},  {5, 10104},  {6, 10105},
                  {7, 10106}, {9, 10107}, {10, 10108}, {20, 10109}, {97, 10111}};
constexpr int16_t kToolKind = 52, kGroupKind = 99;
constexpr size_t kRoom = 256;

void AskOwner(ObjectRef object, char* name) {
    const CResString preset = LoadResString(kToolObject);
    ObjectTypeNameParams request{.object = object, .name = {}, .wasAnswered = false};
    std::snprintf(request.name, sizeof request.name, "%s", preset.GetResString());
    host->SendObjectMessage(object, kMsgGetObjectTypeName, &request);
    request.name[sizeof request.name - 1] = 0;
    std::strcpy(name, std::strcmp(request.name, preset) == 0 ? "" : request.name);
}
} // namespace

void FormatObjectKindName(ObjectRef object, char* name) {
    const int16_t kind = host->GetObjectKind(object);
    if (kind == kToolKind) {
        AskOwner(object, name);
    } else if (kind == kGroupKind) {
        std::snprintf(name, kRoom, "%s%d%s", LoadResString(kGroupBegin).GetResString(),
                      host->CountMembers(object), LoadResString(kGroupEnd).GetResString());
    } else {
        const auto known = std::find_if(std::begin(kKindNames), std::end(kKindNames),
                                        [&](const auto& row) { return row.kind == kind; });
        const int32_t text = known == std::end(kKindNames) ? kOtherObject : known->text;
        std::snprintf(name, kRoom, "%s", LoadResString(text).GetResString());
    }
}

bool MatchText(const char* pattern, const char* text, bool keepCase, bool sameLength) {
    const std::string_view wanted = pattern, all = text;
    if (wanted.empty() || (sameLength && wanted.size() != all.size())) return false;
    const auto same = [&](char a, char b) {
        return keepCase ? a == b : std::toupper(uint8_t(a)) == std::toupper(uint8_t(b));
    };
    return std::search(all.begin(), all.end(), wanted.begin(), wanted.end(), same) != all.end();
}
