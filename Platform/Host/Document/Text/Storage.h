// Texts in their objects: the data that documents keep.
#pragma once

#include "Platform/Host/Document/Text/Records.h"

// Fills a scratch record from a text object. A new object gives an empty text in the current style; data that
// isn't a text, or is damaged, as much as can be used of it. False without memory.
bool LoadText(TextRecord& text, ObjectRef object);

// Writes a text into its object, whose frame becomes that of the text with the insets round it.
bool StoreText(const TextRecord& text, ObjectRef object);
bool StoreText(const TextRecord& text, ObjectRef object, const TextFrameRecord& frame);

// Smart lines end at a text's new frame then, and wraps keep to it. Undo brings all of it back itself.
void ReportFrame(const struct Object& text);

// A record of an object's text, laid out as it stands; null when the object is no text or there is no memory.
OwnedRecord RecordOf(ObjectRef object);

TextFrameRecord FrameRecordOf(ObjectRef object);
bool HasShapeOfItsOwn(ObjectRef text); // an oval, say, in which its lines lie

// The frame of an object's text: inside its bounds by the insets.
FixedRect TextFrameOf(ObjectRef object);
FixedRect FrameWithInsets(const TextRecord& text, const TextFrameRecord& insets);

// The frame with the area in which letters may show, in the object's own space.
FixedRect AreaOfLetters(const struct Object& text);

// Lets SerializeObject save texts with their fonts, attributes and named styles.
void BuildSavedTexts();

// All of the document's type styles and paragraph styles, also those that no text follows.
class ObjectReader;
class ObjectWriter;
void WriteNamedTextStyles(ObjectWriter& writer);
void ReadNamedTextStyles(ObjectReader& reader);

// Where the links lie in an extension, behind its bands.
size_t FlowLinksOffset(const TextExtension& extension);
