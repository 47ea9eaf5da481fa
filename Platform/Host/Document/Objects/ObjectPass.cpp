#include "Platform/Host/Document/Objects/ObjectPass.h"

#include "Core/API/ObjectPass.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Tools.h"

void RunObjectPass(const Document& document) {
    ObjectPassParams pass{};
    SendNotification(kNotifyObjectPassBegin, &pass);
    const size_t count = pass.entries ? size_t(GetBlockSize(pass.entries)) / sizeof(ObjectPassEntry) : 0;
    std::vector<ListenerRef> listeners;
    for (size_t i = 0; i < count; ++i) {
        const ListenerRef listener = listeners.emplace_back(NewListener());
        SetListenerHandler(listener, pass.entries[i].handler);
        std::vector<ObjectRef> objects;
        for (const auto& layer : document.layers) ListObjects(layer->objects, false, objects);
        for (ObjectRef object : objects) SendToolMessage(listener, kNotifyObjectPassObject, &object);
    }
    SendNotification(kNotifyObjectPassEnd, nullptr);
    for (const ListenerRef listener : listeners) DisposeListener(listener);
    DisposeBlock(pass.entries);
}
