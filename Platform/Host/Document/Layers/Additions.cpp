#include "Platform/Host/Document/Layers/Additions.h"

#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <set>
#include <utility>

namespace {
// The pages and layers of a document by their places, since undo and redo of other changes may replace them.
struct Arrangement {
    struct PageOfLayers {
        PageState state;
        std::vector<size_t> layers; // places of those that it shows
    };
    std::vector<PageOfLayers> pages;
    std::vector<LayerState> layers;
    size_t currentPage, currentLayer;
    Fixed width, height; // of the pages
};

template <class Item> size_t PlaceIn(const std::vector<std::unique_ptr<Item>>& list, const Item* item) {
    return size_t(std::ranges::find(list, item, &std::unique_ptr<Item>::get) - list.begin());
}

Arrangement ArrangementOf(const Document& document) {
    Arrangement arrangement{{},
                            {},
                            PlaceIn(document.pages, document.currentPage),
                            PlaceIn(document.layers, document.currentLayer),
                            document.width,
                            document.height};
    for (const auto& page : document.pages) {
        arrangement.pages.push_back({*page, {}});
        for (const PageLayer& shown : page->layers)
            arrangement.pages.back().layers.push_back(PlaceIn(document.layers, shown.layer));
    }
    for (const auto& layer : document.layers) arrangement.layers.push_back(*layer);
    return arrangement;
}

// Layers that came later without being recorded stay.
void Arrange(Document& document, const Arrangement& arrangement) {
    const auto isKnown = [&](const PageLayer& shown) {
        const size_t place = PlaceIn(document.layers, shown.layer);
        return place < arrangement.layers.size() || place == document.layers.size();
    };
    for (size_t i = 0; i < arrangement.layers.size(); ++i)
        static_cast<LayerState&>(*document.layers[i]) = arrangement.layers[i];
    for (size_t i = 0; i < arrangement.pages.size(); ++i) {
        PageState state = arrangement.pages[i].state;
        for (size_t j = 0; j < state.layers.size(); ++j)
            state.layers[j].layer = document.layers[arrangement.pages[i].layers[j]].get();
        std::vector<PageLayer>& layers = document.pages[i]->layers;
        std::erase_if(layers, isKnown);
        state.layers.insert(state.layers.end(), layers.begin(), layers.end());
        static_cast<PageState&>(*document.pages[i]) = std::move(state);
    }
    document.currentPage = document.pages[arrangement.currentPage].get();
    if (arrangement.currentLayer < document.layers.size())
        SetCurrentLayer(document, *document.layers[arrangement.currentLayer]);
    NumberLayers(document);
    if (document.width != arrangement.width || document.height != arrangement.height)
        ResizePages(document, arrangement.width, arrangement.height);
}

// What was added to a list, with its places there.
template <class Item> struct AddedItems {
    std::vector<size_t> places;
    std::vector<std::unique_ptr<Item>> items; // while they are undone

    void TakeFrom(std::vector<std::unique_ptr<Item>>& list) {
        for (const size_t place : places) items.push_back(std::move(list[place]));
        std::erase(list, nullptr);
    }
    void PutInto(std::vector<std::unique_ptr<Item>>& list) {
        for (size_t i = 0; i < places.size(); ++i)
            list.insert(list.begin() + ptrdiff_t(places[i]), std::move(items[i]));
        items.clear();
    }
};
} // namespace

class Additions::Change : public UndoRecord {
public:
    explicit Change(const Document& document) : other(ArrangementOf(document)) {
        for (const auto& page : document.pages) oldPages.insert(page.get());
        for (const auto& layer : document.layers) oldLayers.insert(layer.get());
    }
    ~Change() override {
        for (const auto& layer : layers.items) DisposeObjectsOf(*layer);
    }

    void Compare(const Document& document) {
        for (size_t i = 0; i < document.pages.size(); ++i)
            if (!oldPages.contains(document.pages[i].get())) pages.places.push_back(i);
        for (size_t i = 0; i < document.layers.size(); ++i)
            if (!oldLayers.contains(document.layers[i].get())) layers.places.push_back(i);
    }

    void Undo() override {
        Exchange([&](Document& document) {
            pages.TakeFrom(document.pages);
            layers.TakeFrom(document.layers);
        });
    }
    void Redo() override {
        Exchange([&](Document& document) {
            layers.PutInto(document.layers);
            pages.PutInto(document.pages);
        });
    }

private:
    template <class Move> void Exchange(Move move) {
        Document& document = *CurrentDocument();
        Arrangement now = ArrangementOf(document);
        move(document);
        Arrange(document, std::exchange(other, std::move(now)));
        NoteDocumentChange();
        RedrawActiveDocument();
    }

    Arrangement other; // before or after, whichever isn't now
    std::set<const Page*> oldPages;
    std::set<const Layer*> oldLayers;
    AddedItems<Page> pages;
    AddedItems<Layer> layers;
};

Additions::Additions(Document& document) : document(document), pages(std::make_unique<Change>(document)) {
    for (const auto& layer : document.layers)
        for (const Object& object : layer->objects) objects.insert(object.reference.value);
}
Additions::~Additions() = default;

std::vector<ObjectRef> Additions::Record() {
    pages->Compare(document);
    RecordUndo(std::move(pages));
    std::vector<ObjectRef> made;
    for (const auto& layer : document.layers)
        for (const Object& object : layer->objects)
            if (!objects.contains(object.reference.value)) made.push_back(object.reference);
    KeepNewObjects(made);
    return made;
}
