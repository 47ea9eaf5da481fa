#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Build.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <algorithm>
#include <map>
#include <vector>

namespace {
struct Notifications {
    std::map<uint32_t, std::vector<ListenerRef>> subscribers;
};

bool IsSubscribed(uint32_t notification, ListenerRef listener) {
    const auto& subscribers = State<Notifications>().subscribers[notification];
    return std::find(subscribers.begin(), subscribers.end(), listener) != subscribers.end();
}
} // namespace

bool SubscribeListener(uint32_t notification, ListenerRef listener) {
    if (!ListenerExists(listener)) return false;
    if (!IsSubscribed(notification, listener))
        State<Notifications>().subscribers[notification].push_back(listener);
    return true;
}

static void UnsubscribeListener(uint32_t notification, ListenerRef listener) {
    std::erase(State<Notifications>().subscribers[notification], listener);
}

void SendNotification(uint32_t notification, void* params) {
    // Subscriptions come and go while it is delivered.
    const std::vector<ListenerRef> receivers = State<Notifications>().subscribers[notification];
    for (const ListenerRef receiver : receivers)
        if (IsSubscribed(notification, receiver)) CallListener(receiver, notification, params);
}

void ForgetSubscriptions(ListenerRef listener) {
    for (auto& [notification, subscribers] : State<Notifications>().subscribers)
        std::erase(subscribers, listener);
}

void BuildNotifications(ToolProcs& procs) {
    procs.SubscribeListener = SubscribeListener;
    procs.UnsubscribeListener = UnsubscribeListener;
    procs.SendNotification = SendNotification;
}
