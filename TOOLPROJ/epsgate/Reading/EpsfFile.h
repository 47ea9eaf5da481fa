// An EPSF file: where its PostScript and its preview lie, and its lines.
#pragma once

#include "TOOLPROJ/epsgate/Module.h"

#include <string>

enum PreviewKind : int16_t { kPictPreview, kMetafilePreview, kTiffPreview, kEpsiPreview, kNoPreview };
enum ObjectType : int32_t { kEpsfObject, kOrvaneObjects, kPlacedReference, kOpiFile };

// The ranges lie within the file.
struct EpsfFileLayout {
    int32_t postScriptOffset = 0, postScriptLength = 0;
    PreviewKind previewKind = kNoPreview;
    ObjectType objectType = kEpsfObject;
    int32_t previewOffset = 0, previewLength = 0;
    int32_t previewWidth = 0, previewHeight = 0, previewDepth = 0, previewLines = 0; // of an EPSI preview
};

class EpsfFile {
public:
    // Reads the binary header too, where there is one.
    Status Open(const FileSpec* spec);

    // The path comes with the document, perhaps from a stranger. What isn't PostScript must not be copied.
    Status OpenReferred(const char* path);

    // Goes on through the first comments, for an EPSI preview and signs of an OPI file.
    Status ReadEpsfLayout();

    Status Read(int32_t offset, int32_t count, void* bytes) const;

    // The line at the position, which goes on to the next one. kEpsfFailed for one that is too long.
    Status ReadLine(int32_t& position, std::string& line) const;

    HostFile* Get() const { return file.get(); }

    EpsfFileLayout layout;

private:
    void ReadPreviewComments(const std::string& first, int32_t& position);

    HostFileOwner file;
    int32_t size = 0;
};
