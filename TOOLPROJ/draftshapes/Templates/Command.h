#pragma once

namespace draftshapes {

// Writes the outlines of the selected objects into TEMPLATE.TXT of the current folder, as the length and the
// data of a template's outline in a resource script.
void WriteEasyShapeTemplate();

} // namespace draftshapes
