#pragma once

#include "Core/API/Links.h"

// Operations that modules get too: Core/API/Links.h tells what they do.
LinkRef NewObjectLink(int32_t count, const ObjectRef* objects, OwnerCode owner, uint32_t flags, AnyBlock data,
                      int16_t key);
bool AddToObjectLink(LinkRef link, int32_t count, const ObjectRef* objects);
void RemoveFromObjectLink(LinkRef link, int32_t count, const ObjectRef* objects);
void RemoveObjectLink(LinkRef link);
bool IsObjectLinkActive(LinkRef link);
OwnerCode GetObjectLinkOwner(LinkRef link);
int16_t GetObjectLinkKey(LinkRef link);
int32_t CountObjectLinkMembers(LinkRef link);
ObjectRef GetObjectLinkMember(LinkRef link, int32_t index);
void* GetObjectLinkData(LinkRef link);
int32_t GetObjectLinkDataSize(LinkRef link);
Status ResizeObjectLinkData(LinkRef link, int32_t size);
int32_t CountObjectLinks(ObjectRef object);
LinkRef GetNthObjectLink(ObjectRef object, int32_t index);
LinkRef FindObjectLink(ObjectRef object, OwnerCode owner, int16_t key);
ObjectRef GetNextObject(ObjectRef object);
