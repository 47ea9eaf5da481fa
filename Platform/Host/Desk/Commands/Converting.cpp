// Putting paths, or texts, into the place of the selected objects.
#include "Core/API/CurveText.h"
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Desk/Commands/Commands.h"
#include "Platform/Host/Desk/Commands/Places.h"
#include "Platform/Host/Document/Links/Reports.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"

#include <algorithm>

namespace {
bool IsLettering(ObjectRef object) {
    return GetObjectKind(object) == kObjKindTool &&
           OwnerCode(GetObjectInfo(object, kInfoOwner)) == kToolCodePathtext;
}

// One object with all that is in it.
class PathMaking {
public:
    // -1 when it has no outline.
    ObjectRef PathsOf(ObjectRef object) {
        ObjectRef paths = kNoObject;
        if (GetObjectKind(object) == kObjKindGroup)
            paths = PathsOfMembers(object);
        else if (GetObjectKind(object) == kObjKindTool && !IsLettering(object)) // that would become a text
            ExpandToolObject(object, &paths);
        else
            paths = ConvertToPaths(object);
        if (paths != kNoObject) converted.push_back({object, paths});
        return paths;
    }

    // Once the paths lie in the document.
    void PassOn() const {
        for (const auto& [object, paths] : converted) PassOnBelongings(object, &paths, 1);
        for (const auto& [member, place] : kept) {
            ObjectList* const list = NewObjectList();
            AddToObjectList(list, member);
            ApplyObjectOperation(kOperationTransform, list); // its group's matrix goes into its own
            DisposeObjectList(list);
            Relocate(member, place);
        }
    }

private:
    // Members without an outline, such as images, move into the new group as they are.
    ObjectRef PathsOfMembers(ObjectRef group) {
        const ObjectRef made = NewGroupObject();
        // A mask lies where the group's matrix puts it.
        if (Matrix matrix; GetMaskObject(group) != kNoObject && GetObjectMatrix(group, &matrix))
            SetObjectMatrix(made, &matrix);
        const size_t keptBefore = kept.size();
        for (int32_t i = 0; i < CountMembers(group); ++i) {
            const ObjectRef member = GetMember(group, i), paths = PathsOf(member);
            if (paths == kNoObject)
                kept.push_back({member, {made, {}, i}});
            else
                InsertGroupMember(made, paths, -1);
        }
        if (CountMembers(made) > 0) return made;
        kept.resize(keptBefore);
        DisposeObject(made);
        return kNoObject;
    }

    std::vector<ObjectPair> converted;
    struct KeptMember {
        ObjectRef member;
        Place place;
    };
    std::vector<KeptMember> kept; // in the order of their places
};

// All paths are made first, since linked frames are laid out anew when one of them goes.
std::vector<ObjectRef> PutPathsInPlaceOf(const std::vector<ObjectRef>& objects) {
    PathMaking making;
    std::vector<ObjectPair> replaced;
    for (const ObjectRef object : objects)
        if (const ObjectRef paths = making.PathsOf(object); paths != kNoObject)
            replaced.push_back({object, paths});
    for (const auto& [object, paths] : replaced) PutAbove(paths, object);
    making.PassOn();
    std::vector<ObjectRef> made;
    for (const auto& [object, paths] : replaced) {
        DeleteObject(object);
        made.push_back(paths);
    }
    return made;
}

ObjectRef PutTextInPlaceOf(ObjectRef lettering) {
    ConvertObjectParams question{lettering, kNoObject, false};
    if (IsLettering(lettering)) SendObjectMessage(lettering, kMsgCanConvertObject, &question);
    ObjectRef text = kNoObject;
    if (!question.wasAnswered || ExpandToolObject(lettering, &text) != kNoError) return kNoObject;
    PutAbove(text, lettering);
    PassOnBelongings(lettering, &text, 1);
    DeleteObject(lettering);
    return text;
}

std::vector<ObjectRef> PutTextsInPlaceOf(const std::vector<ObjectRef>& objects) {
    std::vector<ObjectRef> made;
    for (const ObjectRef object : objects)
        if (const ObjectRef text = PutTextInPlaceOf(object); text != kNoObject) made.push_back(text);
    return made;
}

void ConvertAll(const char* name, const char* refusal,
                std::vector<ObjectRef> (*putInPlaceOf)(const std::vector<ObjectRef>&)) {
    if (!MayArrange("convert the objects")) return;
    std::vector<ObjectRef> converted;
    Change(name, [&] {
        converted = putInPlaceOf(SelectedFromTheBottom());
        if (!converted.empty()) SelectObjects(converted);
    });
    if (converted.empty()) ReportError(kBadParameter, "convert the objects", refusal);
}
} // namespace

void ConvertObjectsToPaths() {
    ConvertAll("Convert to Paths", "none has an outline", PutPathsInPlaceOf);
}

void ConvertLetteringToText() {
    ConvertAll("Convert to Text", "their text is linked with that on other paths", PutTextsInPlaceOf);
}

bool IsLetteringSelected() {
    return std::ranges::any_of(SelectedObjects(), IsLettering);
}
