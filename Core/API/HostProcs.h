// The host's operations, all domains together: host->NewBlock(...), host->ShowAlert(...).
//
// It is for modules alone; the host's own code calls its functions themselves. The table is live: where a
// module puts a procedure of its own into an entry, the other modules call that, until it puts the host's
// back.
//
// Nearly every source takes this header in, so it takes in only the headers that hold a part of the table.
// Suites, messages and the drawing tables are taken in by who uses them.
#pragma once

#include "Core/API/Alerts.h"
#include "Core/API/Attributes.h"
#include "Core/API/Blocks.h"
#include "Core/API/Colors.h"
#include "Core/API/Dialogs.h"
#include "Core/API/Documents.h"
#include "Core/API/Export.h"
#include "Core/API/Files.h"
#include "Core/API/Fonts.h"
#include "Core/API/Geometry.h"
#include "Core/API/Images.h"
#include "Core/API/Input.h"
#include "Core/API/Layers.h"
#include "Core/API/Links.h"
#include "Core/API/Mathematics.h"
#include "Core/API/Menus.h"
#include "Core/API/ObjectDrawing.h"
#include "Core/API/ObjectGeometry.h"
#include "Core/API/ObjectGroups.h"
#include "Core/API/ObjectSelection.h"
#include "Core/API/Objects.h"
#include "Core/API/Paint.h"
#include "Core/API/Palettes.h"
#include "Core/API/Preferences.h"
#include "Core/API/Streams.h"
#include "Core/API/Strings.h"
#include "Core/API/Text.h"
#include "Core/API/Tools.h"
#include "Core/API/TypeStyles.h"
#include "Core/API/Undo.h"
#include "Core/API/Views.h"

struct HostProcs : AlertProcs,
                   AttributeProcs,
                   BlockProcs,
                   ColorProcs,
                   DialogProcs,
                   DocumentProcs,
                   ExportProcs,
                   FileProcs,
                   FontProcs,
                   GeometryProcs,
                   ImageProcs,
                   InputProcs,
                   LayerProcs,
                   LinkProcs,
                   MathematicsProcs,
                   MenuProcs,
                   ObjectDrawingProcs,
                   ObjectGeometryProcs,
                   ObjectGroupProcs,
                   ObjectProcs,
                   ObjectSelectionProcs,
                   PaintProcs,
                   PaletteProcs,
                   PreferenceProcs,
                   StreamProcs,
                   StringProcs,
                   TextProcs,
                   ToolProcs,
                   TypeStyleProcs,
                   UndoProcs,
                   ViewProcs {};
