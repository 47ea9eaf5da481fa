// The object link that ties a text to what it wraps round or lies in, and the host's messages about it.
#pragma once

#include "TOOLPROJ/textkit/Module/Module.h"

namespace textkit {

struct WrapLink {
    struct Member {
        ObjectRef object;
        bool isActive; // false while it is deleted
    };
    int16_t mode = kWrapInside;
    std::vector<Member> members; // the text first

    ObjectRef Text() const { return members.empty() ? kNoObject : members[0].object; }

    // As the link's data.
    std::vector<uint8_t> Record() const;
    static WrapLink FromRecord(const void* data, int32_t size); // without members when it is damaged
};

// That of which the object is the text; -1 for none.
LinkRef FindWrapLink(ObjectRef text);

WrapLink ReadWrapLink(LinkRef link);
LinkRef NewWrapLink(const WrapLink& wrap);

void SwapWrapLinkRecord(void* data, int32_t size);
void RemapLinkData(const ObjectLinkReadParams& params);

void LinkObjectsShownOrRemoved(const LinkMessageParams& params, bool removes);
void SuspendLinksOfObject(ObjectRef object);
void WrapLinksForDuplicates(const LinkMessageParams& params);
void SelectLinkMembers(const LinkMessageParams& params);
void ReplaceLinkMember(const LinkMessageParams& params);

// A text and the one object that it is tied to move together.
void BeginMovingAlong(const LinkMessageParams& params);
void MoveAlong(const LinkMessageParams& params);

} // namespace textkit
