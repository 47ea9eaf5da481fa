#pragma once

#include "Core/API/Attributes.h"
#include "Core/API/Documents.h"
#include "Core/API/ObjectGeometry.h"
#include "Core/API/ObjectGroups.h"
#include "Core/API/Objects.h"

// What new objects get.
void SetCurrentFill(AttributeRef fill);
void SetCurrentPen(AttributeRef pen);

// Operations that modules get too: Core/API/Attributes.h tells what they do.
AttributeRef GetDefaultTextColour(int16_t part);
bool IsPenColorTarget();
Block<ColorSpec> GetDocumentColorList(int32_t* count);
AttributeRef GetCurrentFill();
AttributeRef GetCurrentPen();
AttributeRef GetCurrentLineStyle();
void SetCurrentLineStyle(AttributeRef lineStyle);
ObjectStyleRecord* GetObjectStyleRecord(AttributeRef style);
AttributeRef CreateObjectStyle(const ObjectStyleRecord* record);
void SetObjectStyle(ObjectRef object, AttributeRef style);

// Operations that modules get too: Core/API/Documents.h tells what they do.
Status SetCurrentDocument(DocumentRef document);
Status SetDocumentSize(Fixed width, Fixed height);
void RedrawActiveDocument();

// Operations that modules get too: Core/API/ObjectGeometry.h tells what they do.
void GetObjectLocalBounds(ObjectRef object, FixedRect* bounds);
void GetObjectPlacedBounds(ObjectRef object, FixedRect* bounds);
void GetObjectDrawnBounds(ObjectRef object, FixedRect* bounds);
void SetObjectFrame(ObjectRef object, const FixedRect* frame);
Status FitObjectToRect(ObjectRef object, const FixedRect* bounds);
void GetObjectFillBounds(ObjectRef object, FixedRect* bounds);
void MoveObjectBy(ObjectRef object, Fixed horizontal, Fixed vertical);
void OffsetObject(ObjectRef object, Fixed horizontal, Fixed vertical);
Status RotateObject(ObjectRef object, Fixed degrees, const ZVFixedPoint* centre);
bool GetObjectMatrix(ObjectRef object, Matrix* matrix);
Status SetObjectMatrix(ObjectRef object, const Matrix* matrix);
void GetArcAngles(ObjectRef object, Fixed* start, Fixed* sweep);
Status GetObjectOutline(ObjectRef object, bool isPlaced, PathDescription* outline);
Status NewPathObject(const PathDescription* outline, AttributeRef fill, AttributeRef pen,
                     AttributeRef lineStyle, ObjectRef* result);
void GetRoundRectRadii(ObjectRef object, Fixed* vertical, Fixed* horizontal);

// Operations that modules get too: Core/API/ObjectGroups.h tells what they do.
int32_t CountMembers(ObjectRef group);
ObjectRef GetMember(ObjectRef group, int32_t index);
bool IsMemberOf(ObjectRef group, ObjectRef object);
void UpdateGroupBounds(ObjectRef group);
int32_t ForEachNestedObject(ObjectRef object, ObjectVisitor visit, void* data);
ObjectList* NewObjectList();
Status AddToObjectList(ObjectList* list, ObjectRef object);
int32_t CountObjectListItems(const ObjectList* list);
ObjectRef GetObjectListItem(const ObjectList* list, int32_t index);
void DisposeObjectList(ObjectList* list);
Status InsertGroupMember(ObjectRef group, ObjectRef member, int32_t position);

// Operations that modules get too: Core/API/Objects.h tells what they do.
ObjectRef NewObject();
Status SetObjectKind(int16_t kind, ObjectRef object);
ObjectRef NewGroupObject();
int16_t InsertObject(ObjectRef object);
void DisposeObject(ObjectRef object);
void* GetObjectData(ObjectRef object);
Status GetObjectDataSize(ObjectRef object, int32_t* size);
int32_t SetObjectPrivateData(ObjectRef object, const void* data, int32_t size);
int32_t ForEachObject(ObjectVisitor visit, void* data, int16_t kind);
ObjectRef GetMaskObject(ObjectRef object);
void RemoveMaskObject(ObjectRef object);
int16_t GetObjectKind(ObjectRef object);
int32_t GetObjectInfo(ObjectRef object, int32_t property);
void SetObjectInfo(ObjectRef object, int32_t value, int32_t property);
uint32_t GetObjectFlags(ObjectRef object);
void SetObjectFlags(ObjectRef object, uint32_t flags);
bool IsObjectLocked(ObjectRef object);
bool IsObjectEditLocked(ObjectRef object);
bool IsObjectShown(ObjectRef object);
bool IsClippingPath(ObjectRef object);
Status SetClipPathObject(ObjectRef object, ObjectRef path);
ObjectRef GetClipPathObject(ObjectRef object);
bool IsRasterObject(ObjectRef object);
int32_t SendObjectMessage(ObjectRef object, uint32_t message, void* params);
