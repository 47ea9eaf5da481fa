// The host's own suites, ready for use without acquiring them:
// hostGlobals->hostServices->pages->GetCurrentPage(...). They are the same tables that AcquireSuite gives,
// and as live as HostProcs: a module may replace an entry for a while.
#pragma once

struct HostBitmapOps;
struct ChannelSuite;
struct DocumentSuite;
struct FileSystemSuite;
struct GroupSuite;
struct GuideSuite;
struct ImageDocSuite;
struct ImageModeSuite;
struct HostImageOps;
struct ObjectAttributeSuite;
struct ObjectSuite;
struct PageSuite;
struct SelectionSuite;
struct StatusSuite;
struct UndoSuite;
struct ViewDrawSuite;

struct HostServices {
    UndoSuite* undo;                  // "KT Undo Suite"
    DocumentSuite* documents;         // "KTR ZV Document Suite"
    PageSuite* pages;                 // "KTR ZV Page Suite"
    ObjectSuite* objects;             // "KTR ZV Object Suite"
    SelectionSuite* selection;        // "KTR ZV Selection Suite"
    ViewDrawSuite* viewDraw;          // "KTR ZV View Draw Suite"
    GroupSuite* groups;               // "KTR ZV Group Suite"
    ImageModeSuite* imageModes;       // "Image Mode Suite"
    ImageDocSuite* imageDocs;         // "ImageDoc Suite"
    ChannelSuite* channels;           // "KTR Channel Suite"
    ObjectAttributeSuite* attributes; // "KTR ZV ObjectAttribute Suite"
    GuideSuite* guides;               // "KTR ZV Guide Suite"
    HostImageOps* imageOps;           // operations on rows of pixels
    HostBitmapOps* bitmapOps;         // whole-bitmap operations that may decline
    FileSystemSuite* files;           // "KTR ZV File System Suite"
    StatusSuite* status;              // "KTR ZV Status Suite"
};
