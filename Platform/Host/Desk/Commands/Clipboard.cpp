// Copying, pasting, duplicating and deleting the selected objects.
#include "Platform/Host/Desk/Commands/Commands.h"
#include "Platform/Host/Desk/Commands/Drawing.h"
#include "Platform/Host/Desk/Paint/Paint.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Documents/RulerUndo.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/CopiedText.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Views/PaintedBounds.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <utility>

namespace {
constexpr Fixed kDuplicateOffset = 10 * kFixedOne;

struct Clipboard {
    AnyBlock saved;      // a group of the objects, which keeps the links among them
    GridRecord rulers{}; // where they were copied
};

// All at once, so that the owners of links find both ends copied.
std::vector<ObjectRef> CopiesOfSelection() {
    std::vector<ObjectRef> copies;
    std::vector<ObjectPair> pairs;
    for (const ObjectRef object : SelectedFromTheBottom())
        if (const Object* copy = CopyObject(*FindObject(object), pairs)) copies.push_back(copy->reference);
    TellFollowers(&Follower::ObjectsCopied, pairs);
    return copies;
}

void Insert(const std::vector<ObjectRef>& objects) {
    for (const ObjectRef object : objects) {
        const ObjectPlace top{GetCurrentLayer(), 0, object};
        InsertObjectAtPlace(&top, object);
        RecordObjectCreation(object);
        InvalidateObject(object, true);
    }
    NoteDocumentChange();
    SelectObjects(objects);
}
} // namespace

void CopyObjects() {
    BeginQuietChange();
    const ObjectRef group = NewGroupObject();
    for (const ObjectRef copy : CopiesOfSelection()) {
        Object& around = *FindObject(group);
        PlaceObject(*FindObject(copy), *around.members, &around, around.members->Count());
    }
    PackOverflowFrames(*FindObject(group));
    AnyBlock saved;
    const Status status = SerializeObject(group, &saved);
    DisposeObject(group);
    EndQuietChange();
    if (status != kNoError) return ReportError(status, "copy the objects", nullptr);
    DisposeBlock(std::exchange(State<Clipboard>().saved, saved));
    State<Clipboard>().rulers = hostGlobals->currentDocument->grid;
    ForgetCopiedPixels();
    ForgetCopiedText();
}

bool HasCopiedObjects() {
    return CanPasteClipboard(nullptr, nullptr) || HasCopiedPixels() || State<Clipboard>().saved;
}

// Copies lie where the originals do. Beyond the end of a smaller page nobody would see them.
static void BringOntoPage(ObjectRef object) {
    constexpr double kFinePixels = 64; // a point
    const Document& document = *CurrentDocument();
    const Object& copy = *FindObject(object);
    const auto [top, left, bottom, right] = PaintedBounds(copy, kFinePixels).value_or(PlacedBounds(copy));
    if (left < document.width && right > 0 && top < document.height && bottom > 0) return;
    OffsetObject(object, Subtract(document.width / 2, left / 2 + right / 2),
                 Subtract(document.height / 2, top / 2 + bottom / 2));
}

static void PastePicture() {
    ObjectRef picture;
    if (const Status status = NewPictureOfCopiedPixels(&picture))
        return ReportError(status, "paste the picture", nullptr);
    BringOntoPage(picture);
    LiftObject(*FindObject(picture));
    Insert({picture});
}

void PasteObjects() {
    EndTrackers();
    if (CanPasteClipboard(nullptr, nullptr)) return DrawCopiedText();
    if (!MayDraw()) return;
    Change("Paste", [] {
        if (HasCopiedPixels()) return PastePicture();
        const ObjectRef group = DeserializeObject(State<Clipboard>().saved);
        if (group == kNoObject) return ReportError(kOutOfMemory, "paste the objects", nullptr);
        BringOntoPage(group);
        std::vector<ObjectRef> objects;
        ListObjects(*FindObject(group)->members, false, objects);
        for (const ObjectRef object : objects) LiftObject(*FindObject(object));
        DisposeObject(group);
        Insert(objects);
        TellOfOtherUnit(State<Clipboard>().rulers, objects);
    });
}

void DuplicateObjects() {
    EndTrackers();
    if (!MayDraw()) return;
    Change("Duplicate", [] {
        const std::vector<ObjectRef> copies = CopiesOfSelection();
        for (const ObjectRef copy : copies) OffsetObject(copy, kDuplicateOffset, kDuplicateOffset);
        Insert(copies);
    });
}

void DeleteObjects(const char* name) {
    EndTrackers();
    if (!MayEditSelection("delete the objects")) return;
    Change(name, [] {
        for (const ObjectRef object : SelectedObjects()) DeleteObject(object);
    });
}
