// A first pass over the drawing that makes no objects: headers often don't tell how far it reaches, or tell
// it wrongly, and blocks may multiply beyond all memory.
#pragma once

// Gives the header the extents of the entities where the page would otherwise miss them, and ends the import
// when there would be absurdly many objects. The stream stands where it did afterwards.
void SurveyDxfDrawing();
