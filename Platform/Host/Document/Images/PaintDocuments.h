// Raster documents: images that are being painted or filtered, with their selection.
#pragma once

#include "Core/API/Paint.h"
#include "Core/API/PaintSession.h"
#include "Platform/Host/Document/Images/Channel.h"

struct SelectionState {
    DocumentRef document;
    SelectionKind kind;
    ChannelRef channel;
    ShortRect bounds;
    bool isRect;

    ChannelRef floatMask;
    ChannelRef floatChannels[kMostImageChannels];
    ShortPoint floatPosition;
    int32_t floatHeight, floatWidth;
};

struct PaintDocument {
    ImageDocInfo info;
    ObjectRef object; // the paint object whose image it is, if any

    ChannelRef floatMask; // while the selection floats: its shape, in the float's own pixels
};

// The image stays whose it is, and must outlive the document. 0 when a side has more than 32767 pixels.
DocumentRef OpenPaintDocument(ImageRef image, ObjectRef object = kNoObject);
void ClosePaintDocument(DocumentRef document);
// Goes on with another image of the same size, which may differ in its colour mode or in having transparency.
void ChangePaintedImage(PaintDocument& document, ImageRef image);

// Null when there is no such document.
PaintDocument* FindPaintDocument(DocumentRef document);
PaintDocument* FindPaintDocumentOf(ObjectRef object);

// What GetPaintEditDocument answers from now on; 0 leaves paint mode.
void EditPaintDocument(DocumentRef document);

// The foreground and background colours, and what they are in the channels of an image.
struct PaintColors {
    RGBColor foreground{0, 0, 0};
    RGBColor background{0xFFFF, 0xFFFF, 0xFFFF};
};
void SetPaintColors(const PaintColors& colors);
const PaintColors& GetPaintColors();
void ColorToChannelBytes(ImageRef image, const RGBColor& color, uint8_t* values);

// Operations that modules get too: Core/API/Paint.h tells what they do.
DocumentRef GetPaintEditDocument();
ImageDocInfo* GetImageDocInfo(DocumentRef document);

void BuildPaintDocuments(PaintProcs& procs);
