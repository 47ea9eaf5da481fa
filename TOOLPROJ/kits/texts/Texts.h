// What modules need that search the texts of a document and change words in them.
#pragma once

#include "Core/API/CurveText.h"
#include "Core/API/HostServices.h"
#include "Core/API/ZVTOOL.h"

#include <string>
#include <string_view>
#include <vector>

inline const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}

// The text that is being edited and its object; null and -1 when there is none.
TextRecord* EditedText();
ObjectRef EditedObject();

// One of the host's; and a text on a path or a table.
bool IsTextObject(ObjectRef object);
bool IsToolTextObject(ObjectRef object);

// Of one of the host's texts, edited or not; they hold until it changes.
std::string_view CharactersIn(ObjectRef object);
std::string_view CharactersIn(const TextRecord& text);
// Its runs and styles; without runs when it has none.
TextObjectInfo InfoOfText(ObjectRef object);
const TextStyle& StyleAt(const TextObjectInfo& info, int32_t position);

// The record of a text on a path; null when the object has none, or it can't hold what it claims.
const CurveTextData* PathTextOf(ObjectRef object);

// Adds the object if it is a text of either kind, or the texts in it if it is a group. The second takes the
// whole document, layer by layer.
void CollectTexts(ObjectRef object, bool entersOpaqueGroups, std::vector<ObjectRef>& texts);
std::vector<ObjectRef> CollectDocumentTexts(bool entersOpaqueGroups);

// Turns to the page that holds an object, unless the current one does.
void ShowPageOf(ObjectRef object);
void ShowPage(PageRef page);
// Tells the page palette that another page is current.
void CallPagePaletteTool();
