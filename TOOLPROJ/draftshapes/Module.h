// What all of the module shares.
#pragma once

#include "Core/API/EasyShapes.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/drafting/Points.h"

namespace draftshapes {

using namespace drafting;

constexpr Status kFailed = -1;
constexpr Status kNothingDrawn = 2; // a mere click, which needs no word
constexpr Status kNoShape = 3;

enum TextId : int32_t {
    kTextFirstCircleTool = 1341,
    kTextCreateAction = 1381,
    kTextInstallAction = 1382,
    kTextFirstCircleStatus = 1383,
    kTextTechnicalDrawing = 1387,
    kTextEasyShapes = 1388,
    kTextBlockArrows = 1389,
    kTextCallouts = 1390,
    kTextFlowChartTools = 1391,
    kTextRibbons = 1392,
    kTextPlainArrows = 1393,
    kTextMiscellaneousShapes = 1394,
    kTextNoShapeReason = 1395,
    kTextTemplateCommand = 2301,
    kTextTemplateHelp = 2302,
    kTextTemplateAction = 2303,
    kTextEditAction = 2304,
    kTextEasyShape = 2305,
    kTextUndoReshape = 2306, // each with the text for redo behind it
    kTextUndoEdit = 2308,
    kTextDegreeSign = 12009,
};

} // namespace draftshapes
