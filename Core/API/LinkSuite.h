// What the links module offers besides kMsgCallUrlTool (Links.h). A run of text names its link by
// TextStyle.linkId.
#pragma once

#include "Core/API/Colors.h"
#include "Core/API/Types.h"

constexpr OwnerCode kToolCodeLinks = FourCC("pceg");

// Gives a URL to the selected letters of the edited text, or else to the selected objects; an empty one takes
// theirs away. Inside an open change. Answers a status: kBadParameter when nothing is selected.
constexpr uint32_t kMsgAttachUrl = 0xb000101;
struct AttachUrlParams {
    const char* url;
};

// Letters were read: keeps their URL for as long as the program runs.
constexpr uint32_t kMsgKeepLetterUrl = 0xb000102;
struct KeepLetterUrlParams {
    const char* url;
    int32_t saved; // the number that their style has for it; 0 comes back as that of older files
    int32_t link;  // out: the number that it has now, since another URL may have that one
};

// Gives an object that takes a text's place the URL that all letters of the text have.
constexpr uint32_t kMsgPassOnTextUrl = 0xb000103;
struct PassOnTextUrlParams {
    ObjectRef text, heir;
};

// A page got another name, which its links follow.
constexpr uint32_t kMsgPageRenamed = 0xb000104;
struct PageRenamedParams {
    const char *former, *present; // in UTF-8
};

struct LinkRecord {
    int32_t id;
    int32_t reserved[49];
};
static_assert(sizeof(LinkRecord) == 200);

// How linked text is marked.
struct LinkHighlight {
    uint32_t kind; // kFillNone, kFillColor or the owner of another fill
    ColorSpec color;
};

constexpr char kUrlEngineSuite[] = "KTRZVPict Url Eng Suite"; // version 1
struct UrlEngineSuite {
    void (*unused0[28])();

    // The URL and the link's name as blocks of the caller's, null for an empty one. -1 for an unknown link.
    int32_t (*GetLinkTexts)(int32_t link, AnyBlock* url, AnyBlock* name);

    // -1 for an unknown link, or when the size isn't the record's.
    int32_t (*CopyLinkRecord)(int32_t link, LinkRecord* record, int32_t size, LinkHighlight* background,
                              LinkHighlight* frame);
};
