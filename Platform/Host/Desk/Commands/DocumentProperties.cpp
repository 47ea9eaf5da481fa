// The title, author and the like of a document, which exports pass on.
#include "Core/API/Dialogs.h"
#include "Platform/Host/Desk/Commands/Commands.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Dialogs/Dialogs.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Ground/HostText.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/NameFields.h"

#include <utility>

namespace {
using Properties = decltype(Document::properties);

constexpr int16_t kPropertiesDialog = 18102;
constexpr int32_t kLongestText = 1000; // whoever reads them has room for that much
constexpr struct {
    int16_t item;
    int32_t set, property;
} kFields[] = {{10, 1, kPropertyTitle},   {11, 1, kPropertySubject},  {12, 1, kPropertyAuthor},
               {13, 2, kPropertyCompany}, {14, 1, kPropertyKeywords}, {15, 1, kPropertyComments}};

uint8_t PropertiesProcedure(HWND dialog, int32_t hit, uint32_t message, void*) {
    Properties& properties = *static_cast<Properties*>(GetDialogUserData(dialog));
    for (const auto& [item, set, property] : kFields) {
        if (message == kMsgDialogInit) {
            const DialogItemSpec spec{.item = item, .kind = kItemText, .maximum = kLongestText * kFixedOne};
            AddNumberItem(dialog, &spec);
            SendMessageA(GetDlgItem(dialog, item), EM_HOLDNAME, TRUE, 0);
            SetDialogItemText(dialog, item, properties[{set, property}].c_str());
        }
        if (message == kMsgDialogItemHit && hit == kOKItem) {
            char text[kLongestText + 1] = {};
            GetDialogItemText(dialog, item, text, sizeof text);
            properties[{set, property}] = FromHostText(text);
        }
    }
    return message == kMsgDialogInit;
}

// Undo and redo exchange them.
class ExchangedProperties : public UndoRecord {
public:
    explicit ExchangedProperties(Properties properties) : other(std::move(properties)) { Exchange(); }
    void Undo() override { Exchange(); }
    void Redo() override { Exchange(); }

private:
    void Exchange() {
        std::swap(CurrentDocument()->properties, other);
        NoteDocumentChange();
    }

    Properties other;
};
} // namespace

void AskForProperties() {
    EndTrackers();
    Properties properties = CurrentDocument()->properties;
    const DialogRecord record{hostGlobals->hostInstance, kPropertiesDialog, PropertiesProcedure, &properties,
                              "Properties"};
    if (!RunModalDialog(&record)) return;
    std::erase_if(properties, [](const auto& property) { return property.second.empty(); });
    if (properties != CurrentDocument()->properties)
        Change("Properties", [&] { RecordUndo(std::make_unique<ExchangedProperties>(properties)); });
}
