// Whose the colours of a scene are. Those that stand together are for what was selected on purpose; else for
// the shape that was drawn last, if it lacks one of them; else for the shapes to come.
#pragma once

#include "Core/API/Objects.h"
#include "Platform/Host/Desk/Commands/Coloring.h"

#include <vector>

class ColorTarget {
public:
    enum Selecting { kOnPurpose, kByDrawing, kByPlacing };

    // After an act. One that says how it selects counts even when it leaves the selection as it was, if that
    // was on purpose.
    void Follow(std::optional<Selecting> how);

    // For colours that stand together.
    ColorsFor Choose(bool withFill, bool withPen) const;
    void Give(bool isPen, ColorsFor whom); // one of them has gone there
    void GiveToEdited();                   // an editor has taken one: what it edits lacks none afterwards

private:
    struct Colors {
        bool fill = false, pen = false;
    };
    std::vector<ObjectRef> selected;
    bool isOnPurpose = true;
    bool isEditedColored = false;
    Colors ofShape, ofNext; // that were given
};
