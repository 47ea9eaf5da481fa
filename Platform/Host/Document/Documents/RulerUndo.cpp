#include "Platform/Host/Document/Documents/RulerUndo.h"

#include "Core/API/Dimensions.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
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

static bool IsDimensionAmong(const std::vector<ObjectRef>& objects) {
    const auto isDimension = [](ObjectRef each, void*) {
        return int32_t(FindObject(each)->owner == kToolCodeMeasure);
    };
    return std::ranges::any_of(
        objects, [&](ObjectRef object) { return ForEachNestedObject(object, isDimension, nullptr) != 0; });
}

void TellOfOtherUnit(const GridRecord& former, const std::vector<ObjectRef>& objects) {
    const GridRecord& now = hostGlobals->currentDocument->grid;
    const bool isSame = former.unit == now.unit &&
                        int64_t(former.scaleFrom) * now.scaleTo == int64_t(now.scaleFrom) * former.scaleTo;
    if (!isSame && IsDimensionAmong(objects))
        ShowNotice("The dimensions that came in are in this document's unit now.", "OK");
}
