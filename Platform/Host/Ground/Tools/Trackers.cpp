#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Build.h"
#include "Platform/Host/Ground/Tools/ForDocuments.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <algorithm>
#include <map>
#include <vector>

namespace {
struct Trackers {
    std::map<const DocumentRecord*, std::vector<ListenerRef>> running; // the newest last
    std::map<int32_t, uint32_t> begunAfter;                            // by tracker, the newest change then
    uint32_t (*newestChange)() = [] { return kNoChange; };
};

std::vector<ListenerRef>& TrackersHere() {
    return State<Trackers>().running[hostGlobals->currentDocument];
}
} // namespace

bool IsTrackerRunning(ListenerRef tracker) {
    const auto& running = TrackersHere();
    return std::find(running.begin(), running.end(), tracker) != running.end();
}

bool StartTracker(ListenerRef tracker) {
    if (!hostGlobals->currentDocument || !ListenerExists(tracker) || IsTrackerRunning(tracker)) return false;
    TrackersHere().push_back(tracker);
    State<Trackers>().begunAfter[tracker.value] = State<Trackers>().newestChange();
    return true;
}

void StopTracker(ListenerRef tracker) {
    for (auto& [document, running] : State<Trackers>().running) std::erase(running, tracker);
    State<Trackers>().begunAfter.erase(tracker.value);
}

bool SendToolMessage(ListenerRef receiver, uint32_t event, void* params) {
    return CallListener(receiver, event, params);
}

bool SendToolEvent(uint32_t event, void* params) {
    return OfferToTrackers(event, params) || SendToolMessage(GetCurrentTool(), event, params);
}

std::vector<ListenerRef> RunningTrackers() {
    return {TrackersHere().rbegin(), TrackersHere().rend()};
}

bool OfferToTrackers(uint32_t event, void* params) {
    return std::ranges::any_of(RunningTrackers(), [&](ListenerRef tracker) {
        return IsTrackerRunning(tracker) && SendToolMessage(tracker, event, params);
    });
}

void TellTrackers(uint32_t event, void* params) {
    for (const ListenerRef tracker : RunningTrackers())
        if (IsTrackerRunning(tracker)) SendToolMessage(tracker, event, params);
}

void ForgetTrackersOf(const DocumentRecord* document) {
    State<Trackers>().running.erase(document);
}

void NoteChangesOfTrackers(uint32_t (*newestChange)()) {
    State<Trackers>().newestChange = newestChange;
}

void EndTrackersBegunAfter(uint32_t change) {
    for (const ListenerRef tracker : RunningTrackers()) {
        const auto& begunAfter = State<Trackers>().begunAfter;
        const auto begun = begunAfter.find(tracker.value);
        if (begun != begunAfter.end() && begun->second == change && IsTrackerRunning(tracker))
            SendToolMessage(tracker, kMsgTrackerEnd, nullptr);
    }
}

static int32_t DefaultQueryWithCallback(QueryCallback callback, void* params) {
    return callback(params);
}

static int32_t DefaultPointQueryWithCallback(QueryCallback callback, int16_t, int16_t, int32_t,
                                             void* params) {
    return callback(params);
}

void BuildTrackers(ToolProcs& procs) {
    procs.DefaultQueryWithCallback = DefaultQueryWithCallback;
    procs.DefaultPointQueryWithCallback = DefaultPointQueryWithCallback;
    procs.StartTracker = StartTracker;
    procs.StopTracker = StopTracker;
    procs.IsTrackerRunning = IsTrackerRunning;
    procs.SendToolMessage = SendToolMessage;
    procs.SendToolEvent = SendToolEvent;
}
