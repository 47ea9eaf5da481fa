// Reading entities, in the ENTITIES section and in blocks.
//
// A reader begins behind the entity's name and ends behind the next group code of 0: the name of the next
// entity comes next. It adds the objects that it made.
#pragma once

#include "TOOLPROJ/DXF/Import/Arcs.h"

#include <string_view>
#include <vector>

using DxfObjects = std::vector<ObjectRef>;
using DxfEntityReader = void (*)(const DxfBlockTransform* transform, DxfObjects& objects);

// A kind of entity: what reads it, and what tells the survey (Survey.h) how far one reaches.
struct DxfKind {
    std::string_view name;
    DxfEntityReader read; // null for parts of other entities, and for what nobody misses
    bool hasOwnAxes = false;
    int16_t lastPoint = 0; // the group of its last point, of which 10 is the first; 0 for none
    DxfArc (*arc)(const DxfEntity&) = nullptr;
};
const DxfKind* FindDxfKind(std::string_view name);

void ReadDxfEntitiesSection();

// Whether it belongs to a sheet on which the drawing is printed.
bool IsOnDxfPaper(const DxfEntity& entity);
bool IsInvisibleInDxf(const DxfEntity& entity);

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
