#pragma once

#include <librevenge/librevenge.h>

namespace filters {

// Passes over what says nothing of a drawing, and over what neither library ever draws.
class PlainPainter : public librevenge::RVNGDrawingInterface {
public:
    using List = librevenge::RVNGPropertyList;

    void startDocument(const List&) override {}
    void endDocument() override {}
    void setDocumentMetaData(const List&) override {}
    void defineEmbeddedFont(const List&) override {}
    void startMasterPage(const List&) override {}
    void endMasterPage() override {}
    void startEmbeddedGraphics(const List&) override {}
    void endEmbeddedGraphics() override {}
    void drawConnector(const List&) override {}
    void startTableObject(const List&) override {}
    void openTableRow(const List&) override {}
    void closeTableRow() override {}
    void openTableCell(const List&) override {}
    void closeTableCell() override {}
    void insertCoveredTableCell(const List&) override {}
    void endTableObject() override {}
    void insertField(const List&) override {}
    void openOrderedListLevel(const List&) override {}
    void openUnorderedListLevel(const List&) override {}
    void closeOrderedListLevel() override {}
    void closeUnorderedListLevel() override {}
    void openListElement(const List&) override {}
    void closeListElement() override {}
    void defineParagraphStyle(const List&) override {}
    void closeParagraph() override {}
    void defineCharacterStyle(const List&) override {}
    void closeSpan() override {}
    void openLink(const List&) override {}
    void closeLink() override {}
};

} // namespace filters
