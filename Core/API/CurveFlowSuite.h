// The suite of the pathtext module: chains of path texts through which one text flows, and the words of a
// path text for spelling and finding.
//
// A chain ends in an overflow object, which isn't seen and keeps what fits nowhere. Positions count the
// characters of one object (CurveText.h). The suite is missing when the module isn't loaded.
#pragma once

#include "Core/API/CurveText.h"
#include "Core/API/Links.h"

struct CurveFlowInfo {
    int32_t reserved0;
    ObjectRef previous, next; // 0 for none
    int32_t reserved12[2];
    ObjectRef object;
};
static_assert(sizeof(CurveFlowInfo) == 24);

struct CurveFlowSuite {
    static constexpr char kName[] = "KTR ZV Curve Flow Suite";
    static constexpr int32_t kVersion = 1;

    // 1 for a member of a chain; otherwise `info` stays as it is.
    int16_t (*GetCurveFlowInfo)(ObjectRef object, CurveFlowInfo* info);

    // A member was deleted: its text goes to the next one. Always 0.
    int32_t (*RemoveCurveFlowMember)(const LinkMessageParams* removal);

    // Chains the copies of members as their originals are. -1 without memory.
    int32_t (*CopyCurveFlowChain)(ObjectRef source, ObjectRef copy, const ObjectPair* pairs, int32_t count);

    // Gives a chain that was read the new references of its members. Always 0.
    int32_t (*RemapCurveFlowChain)(const ObjectLinkReadParams* read);

    // 1 for a path text; a member of a chain is replaced by the first one.
    int16_t (*IsCurveFlowObject)(ObjectRef* object);

    // Lets the text of one path text flow on into another, which is alone or begins a chain. -1 on failure.
    int32_t (*ContinueCurveFlow)(ObjectRef object, ObjectRef other);

    // Cuts the chain before a member, as an undoable change. Always 0.
    int32_t (*SplitCurveFlow)(ObjectRef object);

    // Checks an object's chain and mends it. With `other` -1 the object is the one that is being edited.
    int32_t (*RepairCurveFlow)(ObjectRef object, int16_t repair, ObjectRef other, int32_t keep);

    // Copies the word under a point of the view, up to 255 bytes without an ending, and answers its length; 0
    // when there is none. Its start is negative when it begins in the member before.
    int32_t (*GetCurveTextWord)(ObjectRef object, char* word, int32_t* start, ShortPoint viewPoint);

    // Object 0 is the text that is being edited, and position -1 its selection. The text is western or UTF-8;
    // null only deletes. Answers a status.
    int32_t (*ReplaceCurveText)(ObjectRef object, const char* text, int32_t position, int32_t length);

    // Begins to edit the object, if need be, and selects the characters. Always 0.
    int32_t (*SelectCurveText)(ObjectRef object, int32_t start, int32_t length);
};
