// The page tree: one root, whose resources hold all fonts, and the pages as its kids.
#pragma once

#include "TOOLPROJ/PDF/Objects/Streams.h"

#include <unordered_set>

class CPdfResource : public CPdfDictionary {
public:
    void SetProcSetId(NameId id);

    // A name that is entered already stays as it is.
    void AddFontEntry(NameId name, int32_t font) { AddNamed("Font"_name, name, font); }
    void AddXObjectEntry(NameId name, int32_t object) { AddNamed("XObject"_name, name, object); }

private:
    void AddNamed(NameId kind, NameId name, int32_t object);
    std::unordered_set<NameId> names;
};

class CPdfPageNode : public CPdfDictionary {
public:
    // Of a node that is registered: a page under its parent, or without one the root.
    void InitNewNode(CPdfPageNode* parent, CPdfObjectTable& table);

    CPdfPageNode& NewPage(CPdfObjectTable& table);

    // In points: a page that is as large as a picture may end between two.
    void SetMediaBox(const FixedRect& box);
    CPdfResource& GetResources() const { return *resources; }
    CPdfContentStream& GetContents() const { return *contentsStream; }

    // Enters a font in this node's resources and in those of the root.
    void AddFontResource(NameId name, int32_t font);

    bool AfterWrite(CPdfObjectTable& table) override;
    bool WriteBody(TextOutput& out) override;

private:
    CPdfPageNode* parent = nullptr;
    CPdfResource* resources = nullptr;
    CPdfArray* kids = nullptr;                   // of the root
    CPdfContentStream* contentsStream = nullptr; // of a page, until it is written
};
