// While an extruded object is edited it isn't selected, and shows its box with handles.
#pragma once

#include "TOOLPROJ/Extrude/Database/EditObjectDB.h"

namespace extrude {
struct EditSessionData {
    ObjectRef object;
    int32_t editAxis; // its two handles are drawn hollow
    bool marksAreShown;
    bool hasChanged;
};

// Of the current document; null when it has none.
EditSessionData* CurrentEditSession();
bool HasEditDatabase(ObjectRef object);

// False when the object is being edited already.
bool EnterEditSession(ObjectRef object);
void EnterEditSessionWithUndo(ObjectRef object);
void ExitEditSession();

// The box with its axes, inverted. Within a FeedbackDrawing.
void DrawEditFrame(const CEditObjectDB& box);
void ShowEditMarks(EditSessionData& session, bool areShown);

// Stands around a change of an object's record or frame, and has both looks redrawn.
class [[nodiscard]] SolidChange {
public:
    explicit SolidChange(ObjectRef object);
    SolidChange(const SolidChange&) = delete;
    SolidChange& operator=(const SolidChange&) = delete;
    ~SolidChange();

private:
    ObjectRef object;
    bool hadMarks;
};

// Turns an object further, or gives it an orientation, and edits it. Answers why that can't be done.
int32_t ApplyRotationGuarded(ObjectRef object, const Matrix4& rotation, bool composes);
} // namespace extrude
