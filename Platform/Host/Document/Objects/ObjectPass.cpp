#include "Platform/Host/Document/Objects/ObjectPass.h"

#include "Core/API/ObjectPass.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Tables.h"

void RunObjectPass(const Document& document) {
    ObjectPassParams pass{};
    host->SendNotification(kNotifyObjectPassBegin, &pass);
    const size_t count =
        pass.entries ? size_t(host->GetBlockSize(pass.entries)) / sizeof(ObjectPassEntry) : 0;
    std::vector<ListenerRef> listeners;
    for (size_t i = 0; i < count; ++i) {
        const ListenerRef listener = listeners.emplace_back(host->NewListener());
        host->SetListenerHandler(listener, pass.entries[i].handler);
        std::vector<ObjectRef> objects;
        for (const auto& layer : document.layers) ListObjects(layer->objects, false, objects);
        for (ObjectRef object : objects) host->SendToolMessage(listener, kNotifyObjectPassObject, &object);
    }
    host->SendNotification(kNotifyObjectPassEnd, nullptr);
    for (const ListenerRef listener : listeners) host->DisposeListener(listener);
    host->DisposeBlock(pass.entries);
}
