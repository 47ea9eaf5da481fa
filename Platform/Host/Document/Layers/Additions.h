// Undo of what is added to a document without being recorded as it is made, as by the import of a file:
// pages, layers and objects on all of them, and what became of the pages and layers that were there.
//
//     Additions additions(document);
//     ... the work ...
//     additions.Record();
#pragma once

#include "Platform/Host/Document/Objects/Model.h"

#include <unordered_set>

class Additions {
public:
    explicit Additions(Document& document);
    ~Additions();
    std::vector<ObjectRef> Record(); // once; answers the new objects

private:
    class Change;

    Document& document;
    std::unique_ptr<Change> pages;
    std::unordered_set<int32_t> objects; // that were there
};
