// Pictures that stay in their files. Their objects hold small copies, which the window shows; wherever every
// pixel counts, the file is read again.
#pragma once

#include "Platform/Host/Document/Images/PaintObjects.h"

inline bool IsLinked(const PictureState& picture) {
    return !picture.proxy.path.empty();
}

// With all its pixels, also when it was not read yet.
int32_t WidthOf(const PictureState& picture);
int32_t HeightOf(const PictureState& picture);

// The image with all its pixels. The user is told when the file of a linked one is gone or has changed; it is
// the small copy then. It stays where it is while others of a page are asked for. This is for exports: the
// user is told of files from outside the document's folder, which go along.
ImageRef WholeImageOf(const PictureState& picture);
ImageRef WholeImageToPaintOn(const PictureState& picture);

// Files are looked at anew, and the user is told again of those that are missing or go along.
void ForgetLinkedImages();

// One's own links mostly lead to files beside the document, or below it.
void KeepFolderOf(DocumentRef document, const std::string& path);

// One that the user makes himself, and not a file that he opens.
void NoteLink(const std::string& path);
