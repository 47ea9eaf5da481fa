#include "Platform/Host/Document/Documents/RulerUndo.h"

#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <cstring>
#include <utility>

namespace {
Rulers PresentRulers() {
    return {hostGlobals->currentDocument->grid, hostGlobals->currentDocument->rulerZeroPoint};
}

class ChangedRulers : public UndoRecord {
public:
    explicit ChangedRulers(const Rulers& before) : other(before) {}
    void Undo() override { Exchange(); }
    void Redo() override { Exchange(); }

private:
    void Exchange() {
        const Rulers next = std::exchange(other, PresentRulers());
        hostGlobals->currentDocument->rulerZeroPoint = next.zeroPoint;
        SetDocumentGrid(&next.grid);
        SendNotification(kNotifyDocumentSetupChanged, nullptr);
    }

    Rulers other;
};
} // namespace

RulerChange::RulerChange() : before(PresentRulers()) {}

void RulerChange::Record() const {
    const Rulers now = PresentRulers();
    const bool isSame = std::memcmp(&now.grid, &before.grid, sizeof now.grid) == 0 &&
                        now.zeroPoint.h == before.zeroPoint.h && now.zeroPoint.v == before.zeroPoint.v;
    if (!isSame) RecordUndo(std::make_unique<ChangedRulers>(before));
}
