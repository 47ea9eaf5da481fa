#include "Platform/Host/Ground/Tools/ForDocuments.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Tools.h"

namespace {
constexpr OwnerCode kOwner = FourCC("tst1");
class ToolsOfDocuments : public OpenDocument {};
} // namespace

TEST_F(ToolsOfDocuments, EachHasItsOwnVariables) {
    const int32_t initial = 7;
    const VariableRef variable = host->NewModuleDataVariable(kOwner, 1, 2, sizeof initial, &initial);
    EXPECT_EQ(NewModuleVariable(kOwner, 1, 99), variable) << "it exists";
    EXPECT_NE(NewModuleVariable(kOwner, 2, 99), variable);
    const DocumentRef first = GetFrontDocument();
    SetVariableValue(variable, 3);
    *static_cast<int32_t*>(host->GetVariableData(variable)) = 8;

    NewDocumentOfKind(kDocumentIllustration);
    EXPECT_EQ(host->GetVariableValue(variable), 2);
    EXPECT_EQ(*static_cast<int32_t*>(host->GetVariableData(variable)), 7);
    SetFrontDocument(first);
    EXPECT_EQ(host->GetVariableValue(variable), 3);
    EXPECT_EQ(*static_cast<int32_t*>(host->GetVariableData(variable)), 8);

    // What closing a document does, since the next one may lie at the same address.
    ForgetVariablesOf(hostGlobals->currentDocument);
    EXPECT_EQ(host->GetVariableValue(variable), 2);
}

TEST_F(ToolsOfDocuments, TheNewestTrackerGetsEventsFirst) {
    static std::string events;
    events.clear();
    const auto track = [](ListenerProc procedure) {
        const ListenerRef tracker = NewTracker(procedure, 0);
        EXPECT_TRUE(StartTracker(tracker));
        EXPECT_FALSE(StartTracker(tracker)) << "it runs already";
        return tracker;
    };
    track([](ListenerRef, void*, uint32_t message, void*) {
        if (message == kMsgToolKey) events += "older ";
        return uint8_t(1);
    });
    const ListenerRef newer = track([](ListenerRef, void*, uint32_t message, void*) {
        if (message == kMsgToolKey) events += "newer ";
        return uint8_t(0);
    });
    EXPECT_TRUE(SendToolEvent(kMsgToolKey, nullptr));
    StopTracker(newer);
    SendToolEvent(kMsgToolKey, nullptr);
    EXPECT_EQ(events, "newer older older ");

    ForgetTrackersOf(hostGlobals->currentDocument);
    EXPECT_FALSE(SendToolEvent(kMsgToolKey, nullptr));
}
