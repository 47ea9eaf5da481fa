// Where the geometry can come to a dead end. Callers of the engine see only the result codes of PathEngine.h.
#pragma once

namespace knife {

// Codes that come in pairs are followed by their twin for the other arc.
enum InternalCode : int {
    kNoDirectionAtNode = 100,
    kCoordinateOutOfRange = 200,
    kBadArcCount = 201,
    kFirstParameterOutside = 202,
    kSecondParameterOutside = 203,
    kTooManyIntersections = 204,
    kSideTracedTwice = 205,
    kTwoOuterFaces = 206,
    kNoOuterFace = 207,
    kGraphNotPlanar = 208,
    kOverlapEndOffArc = 301, // to 308: a pair for each way in which two straight arcs share an end
    kLevelLineMissesB = 309,
    kLeftLineMissesB = 311,
    kRightLineMissesB = 313,
    kCommonStartMissesB = 315,
    kCommonEndMissesB = 317,
    kScanStartMissesB = 319,
    kScanEndMissesB = 321,
    kStationMissesA = 323,
    kOddNodeInPath = 401,
    kOddNodeInResult = 402,
};

struct EngineError {
    int code;
};

// Ends the running operation, which catches the error and answers with a result code.
[[noreturn]] inline void SetEngineError(int code) {
    throw EngineError{code};
}

} // namespace knife
