// Reading entities, in the ENTITIES section and in blocks.
//
// A reader begins behind the entity's name and ends behind the next group code of 0: the name of the next
// entity comes next. It adds the objects that it made.
#pragma once

#include "TOOLPROJ/DXF/Import/Entity.h"

#include <vector>

using DxfObjects = std::vector<ObjectRef>;
using DxfEntityReader = void (*)(const DxfBlockTransform* transform, DxfObjects& objects);

void ReadDxfEntitiesSection();

// An unknown kind makes nothing.
void ReadDxfEntity(const std::string& name, const DxfBlockTransform* transform, DxfObjects& objects);

void ReadDxfLine(const DxfBlockTransform* transform, DxfObjects& objects);
void ReadDxfRay(const DxfBlockTransform* transform, DxfObjects& objects);
void ReadDxfXLine(const DxfBlockTransform* transform, DxfObjects& objects);
void ReadDxfSolid(const DxfBlockTransform* transform, DxfObjects& objects);
void ReadDxfTrace(const DxfBlockTransform* transform, DxfObjects& objects);
void ReadDxf3dFace(const DxfBlockTransform* transform, DxfObjects& objects);
void ReadDxfPoint(const DxfBlockTransform* transform, DxfObjects& objects);
void ReadDxfCircle(const DxfBlockTransform* transform, DxfObjects& objects);
void ReadDxfArc(const DxfBlockTransform* transform, DxfObjects& objects);
void ReadDxfEllipse(const DxfBlockTransform* transform, DxfObjects& objects);
void ReadDxfPolyline(const DxfBlockTransform* transform, DxfObjects& objects);
void ReadDxfText(const DxfBlockTransform* transform, DxfObjects& objects);
void ReadDxfInsert(const DxfBlockTransform* transform, DxfObjects& objects);
void ReadDxfDimEntity(const DxfBlockTransform* transform, DxfObjects& objects);
