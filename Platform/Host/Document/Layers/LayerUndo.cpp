#include "Platform/Host/Document/Layers/LayerUndo.h"

#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <utility>

namespace {
std::vector<PageLayer>::iterator PlaceOn(Page& page, const Layer* layer) {
    return std::ranges::find(page.layers, layer, &PageLayer::layer);
}

bool IsShown(const Document& document, const Layer* layer) {
    return std::ranges::any_of(document.pages,
                               [&](const auto& page) { return PlaceOn(*page, layer) != page->layers.end(); });
}

void NoteChange() {
    NoteDocumentChange();
    RedrawDocument();
}

// A layer that a page shows or doesn't. While no page does, the record holds it.
class LayerOnPage : public UndoRecord {
public:
    LayerOnPage(const Page& page, const Layer& layer) : page(page.reference), layer(&layer) {}

protected:
    void TakeAway() {
        Page* const on = FindPage(page);
        if (!on || on->layers.size() < 2 || PlaceOn(*on, layer) == on->layers.end()) return;
        Document& document = *on->document;
        const auto shown = PlaceOn(*on, layer);
        position = shown - on->layers.begin();
        asShown = *shown;
        on->layers.erase(shown);
        if (document.currentLayer == layer) ChooseUsableLayer(document);
        const auto own = std::ranges::find(document.layers, layer, &std::unique_ptr<Layer>::get);
        if (!IsShown(document, layer)) {
            index = own - document.layers.begin();
            kept = std::move(*own);
            document.layers.erase(own);
        }
        NumberLayers(document);
        NoteChange();
    }
    void PutBack() {
        Page* const on = FindPage(page);
        if (!on || !asShown.layer) return;
        Document& document = *on->document;
        const auto in = [](auto& list, ptrdiff_t at) {
            return list.begin() + std::min(at, ptrdiff_t(list.size()));
        };
        if (kept) document.layers.insert(in(document.layers, index), std::move(kept));
        on->layers.insert(in(on->layers, position), std::exchange(asShown, {}));
        NumberLayers(document);
        NoteChange();
    }

    const PageRef page;
    const Layer* const layer;

private:
    std::unique_ptr<Layer> kept;
    PageLayer asShown{}; // while it is away
    ptrdiff_t index = 0, position = 0;
};

class NewLayer : public LayerOnPage {
public:
    using LayerOnPage::LayerOnPage;
    void Undo() override {
        const Page* const on = FindPage(page);
        const bool isThere = on && IsShown(*on->document, layer);
        if (isThere && !layer->isShared && layer->objects.Count() == 0) TakeAway();
    }
    void Redo() override { PutBack(); }
};

class RemovedLayer : public LayerOnPage {
public:
    RemovedLayer(const Page& page, const Layer& layer) : LayerOnPage(page, layer) { TakeAway(); }
    void Undo() override { PutBack(); }
    void Redo() override { TakeAway(); }
};

// Holds what isn't now; undo and redo exchange it with what is.
class ExchangedState : public UndoRecord {
public:
    explicit ExchangedState(const Layer& layer)
        : page(FindPage({})->reference), layer(&layer), state(layer),
          shown(*PlaceOn(*FindPage(page), &layer)) {}
    void Undo() override { Exchange(); }
    void Redo() override { Exchange(); }

private:
    void Exchange() {
        Page* const on = FindPage(page);
        if (!on || PlaceOn(*on, layer) == on->layers.end()) return;
        PageLayer& now = *PlaceOn(*on, layer);
        std::swap(static_cast<LayerState&>(*now.layer), state);
        std::swap(now, shown);
        if (layer->isLocked || !now.isVisible) DeselectObjectsOf(*layer);
        NoteChange();
    }

    const PageRef page;
    const Layer* const layer;
    LayerState state;
    PageLayer shown;
};

class ChosenLayer : public UndoRecord {
public:
    explicit ChosenLayer(Layer& layer) : former(CurrentDocument()->currentLayer), chosen(&layer) { Redo(); }
    void Undo() override { Choose(former); }
    void Redo() override { Choose(chosen); }

private:
    static void Choose(Layer* layer) {
        Document& document = *CurrentDocument();
        if (IsShown(document, layer)) SetCurrentLayer(document, *layer);
    }

    Layer* const former;
    Layer* const chosen;
};
} // namespace

void RecordNewLayer(const Page& page, const Layer& layer) {
    RecordUndo(std::make_unique<NewLayer>(page, layer));
}

void RecordLayerState(const Layer& layer) {
    RecordUndo(std::make_unique<ExchangedState>(layer));
}

void ChooseLayerForUndo(Layer& layer) {
    RecordUndo(std::make_unique<ChosenLayer>(layer));
}

void RemoveLayerForUndo(Layer& layer) {
    Page& page = *FindPage({});
    const bool isElsewhere = std::ranges::any_of(page.document->pages, [&](const auto& each) {
        return each.get() != &page && PlaceOn(*each, &layer) != each->layers.end();
    });
    if (!isElsewhere)
        while (const Object* const object = layer.objects.At(layer.objects.Count() - 1))
            DeleteObject(object->reference);
    RecordUndo(std::make_unique<RemovedLayer>(page, layer));
}
