// The editing of one object's gradient on the document. At most one session runs, as the document's tracker.
#pragma once

#include "TOOLPROJ/Gradient/Editing/Handles.h"

constexpr OwnerCode kVectorGradientTool = FourCC("ObVg");

struct GradientEditSession {
    ObjectRef object;
    ListenerRef tracker;
    Matrix matrix; // from the object's coordinates to those of the pointer
    GradientDescription description;

    // What is on the screen, which the same drawing takes away again.
    struct Picture {
        GradientDescription description;
        Box bounds;
    };
    std::optional<Picture> shown;

    Point ToObject(ZVFixedPoint point) const {
        host->InverseTransformPoint(&point, &matrix);
        return FromFixed(point);
    }
};

// Null when none runs.
GradientEditSession* CurrentSession();
ObjectRef GetCurrentGradientObject();

// On an object, or with 0 on the only selected one. Without a description of colours, what the current tool
// edits is edited: a transparency tool makes the object's transparency one of its own kind.
void StartGradientEdit(ObjectRef object, const GradientDescription* description);

// The edited object is selected unless the selection is kept.
bool EndGradientEdit(int32_t keepsSelection);

// Ends it for the user, who goes on with the selection.
void LeaveGradientEdit();

// Gives the object the edited gradient, and shows the editor on it again.
void ApplyEditedGradient();

// Chooses the vector gradient tool, which edits the selected object.
void EnterGradientEditing(ObjectRef object);

void NotifyGradientEdited(ObjectRef object);
