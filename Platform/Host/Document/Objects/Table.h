// Where objects live, and the changes of the model that the operations are made of. Nothing here tells
// anybody or marks anything for redraw.
#pragma once

#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Model.h"

#include <functional>

// An empty object of the current document that lies nowhere; null without a document or memory.
Object* MakeObject(int16_t kind);

// The same with the current fill, pen and line style, and with the data that the kind begins with.
Object* MakeNewObject(int16_t kind);

// Frees an object with its members and all it holds, wherever it lies.
void FreeObject(Object& object);

// Frees everything that belongs to a document.
void FreeObjectsOf(const Document& document);

// Objects of all documents, also those that lie nowhere.
void ForEachObjectAnywhere(const std::function<void(const Object&)>& visit);

// A copy with members, attributes and data that lies nowhere; null without memory. The references of the
// originals and copies are added to `pairs`.
Object* CopyObject(const Object& object, std::vector<ObjectPair>& pairs);

// A copy of one of kObjectParts; -1 when the object has none, and without memory.
ObjectRef CopyPart(const ObjectState& state, ObjectRef ObjectExtras::*part);

// What concerns an object as a whole, whatever its shape: flags, name, transparency and clip path.
void CopyWholeLook(const Object& source, Object& target);

// A copy of an object's state with references, data and mask of its own; false without memory.
bool CopyState(const ObjectState& state, ObjectState& copy);
void FreeState(ObjectState& state);

ObjectExtras& ExtrasOf(Object& object);

// Null when it lies in no group or layer.
ObjectOrder* OrderOf(const Object& object);

// Puts an object that lies nowhere into an order; `group` is null for a layer's. An index from 0, any larger
// one is the top. The matrix of a group around it is taken out of its own, so that it stays where it is on
// the page.
void PlaceObject(Object& object, ObjectOrder& order, Object* group, int32_t index);

// Takes it out; it keeps its place on the page.
void LiftObject(Object& object);

// The objects of an order, each group before its members when `isDeep`.
void ListObjects(const ObjectOrder& order, bool isDeep, std::vector<ObjectRef>& list);

// Calls back for those that still exist, since a visitor may delete and move them. A kind of 0 is any.
int32_t VisitObjects(const std::vector<ObjectRef>& list, int16_t kind, ObjectVisitor visit, void* data);

// Takes an object out of the document and tells everybody; undo can bring it back.
void Withdraw(Object& object);

// Records for undo that these were made and stand in their places.
void KeepNewObjects(const std::vector<ObjectRef>& objects);

bool IsInside(const Object& object, const Object& group);

// Replaces the data; false without memory, and the old data stays.
bool StoreData(ObjectState& object, const void* data, int32_t size);

// After an object's frame, matrix or members changed: the groups around it are measured anew when needed.
void NoteBoundsChanged(Object& object);

void SetFrame(Object& object, const FixedRect& frame);
void OffsetGeometry(Object& object, Fixed horizontal, Fixed vertical);
void SetMatrix(Object& object, const std::optional<Affine>& affine);
void ApplyTransformation(Object& object, const Affine& onPage);

// The frame that follows from the data of a line, polygon or Bezier path; others keep theirs.
void MeasureData(Object& object);

void SetAttribute(AttributeRef& slot, AttributeRef attribute); // retains the new one, releases the old one
