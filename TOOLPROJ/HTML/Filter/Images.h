// Images of a page: their files, their elements and their maps; also those of buttons and animations.
#pragma once

#include "TOOLPROJ/HTML/Document/Document.h"
#include "TOOLPROJ/HTML/Links/Anchors.h"
#include "TOOLPROJ/kits/exportfilter/Images/DrawPrimitive.h"

class ImageOutput {
public:
    // `imageFiles` has the URLs of the export's files so far, so that a repeated image has one.
    ImageOutput(PageSheet& sheet, Site& site, const LinkAreas& linkAreas,
                std::vector<std::string>& imageFiles)
        : sheet(sheet), site(site), linkAreas(linkAreas), imageFiles(imageFiles) {}

    // The URLs of a button's looks, empty for those that it doesn't have.
    struct Looks {
        std::string normal, over, down;
    };

    void WriteImageElement(DrawPrimitive& image, Looks looks = {});
    void WriteAnimatedGifObject(ObjectRef object);
    void WriteWebButton(ObjectRef object, PageRef page);

    bool HasFailed() const { return hasFailed; } // a file couldn't be written

private:
    std::string WriteObjectImageFile(DrawPrimitive& image);
    bool WriteNewFile(DrawPrimitive& image);
    uint8_t ChooseImageFormat(DrawPrimitive& image) const;
    void WriteImageMap(CHtmlElement& img, const DrawPrimitive& image, const std::string& name,
                       const Looks& looks);
    bool RenderObjectArea(ObjectRef object, PageRef page, DrawPrimitive& image) const;

    PageSheet& sheet;
    Site& site;
    const LinkAreas& linkAreas;
    std::vector<std::string>& imageFiles;
    bool hasFailed = false;
};
