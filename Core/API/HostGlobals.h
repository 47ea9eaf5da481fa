// The host's state that modules read, and in places write, directly; each domain declares its own fields.
#pragma once

#include "Core/API/Alerts.h"
#include "Core/API/Attributes.h"
#include "Core/API/Blocks.h"
#include "Core/API/Dialogs.h"
#include "Core/API/Documents.h"
#include "Core/API/Export.h"
#include "Core/API/Files.h"
#include "Core/API/Fonts.h"
#include "Core/API/Images.h"
#include "Core/API/Input.h"
#include "Core/API/Layers.h"
#include "Core/API/Links.h"
#include "Core/API/Mathematics.h"
#include "Core/API/Menus.h"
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

struct HostGlobals : AlertGlobals,
                     AttributeGlobals,
                     BlockGlobals,
                     DialogGlobals,
                     DocumentGlobals,
                     ExportGlobals,
                     FileGlobals,
                     FontGlobals,
                     ImageGlobals,
                     InputGlobals,
                     LayerGlobals,
                     LinkGlobals,
                     MathematicsGlobals,
                     MenuGlobals,
                     ObjectGlobals,
                     PaintGlobals,
                     PaletteGlobals,
                     PreferenceGlobals,
                     StreamGlobals,
                     StringGlobals,
                     TextGlobals,
                     ToolGlobals,
                     TypeStyleGlobals,
                     UndoGlobals,
                     ViewGlobals {};
