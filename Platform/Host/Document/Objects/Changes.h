#pragma once

#include "Core/API/Objects.h"
#include "Core/API/Types.h"
#include "Core/API/Undo.h"

#include <functional>
#include <string>

// Work that is undone as one, "Undo Move" for the name "Move". The second keeps the selected objects first.
void Change(const std::string& name, const std::function<void()>& work);
void ChangeObjects(const std::string& name, int16_t operation, const std::function<void()>& work);

// Of an object that whoever changed it redraws in part. InvalidateObject notes it itself.
void NoteNewLook(ObjectRef object);

// Operations that modules get too: Core/API/Objects.h tells what they do.
Status ApplyObjectOperation(int16_t operation, ObjectList* list);
Status DeleteObject(ObjectRef object);
void RecalculateObject(ObjectRef object, bool redraws);
void ReportObjectOperation(ObjectRef object, int16_t operation);
void MarkObjectChanged(ObjectRef object, int16_t operation);
void NotifyObjectChange(ObjectRef object, bool isBefore);
void InvalidateObject(ObjectRef object, bool withHandles);

// Operations that modules get too: Core/API/Undo.h tells what they do.
bool RecordObjectCreation(ObjectRef object);
