// Turning the records of a version 3.5 document into objects of the current one.
#pragma once

#include "Core/API/HostServices.h"
#include "TOOLPROJ/legacydoc/Format/DocState.h"
#include "TOOLPROJ/legacydoc/Module/Progress.h"

#include <unordered_map>

// Of groups in groups and of frames that lead to frames; each level takes room on the stack.
constexpr int32_t kDeepestNesting = 256;

enum class Outcome {
    Done,
    Skipped,      // left out without a word
    Unrecognised, // left out, and the user is told
    Failed,       // ends the reading
};
inline Outcome DoneIf(bool worked) {
    return worked ? Outcome::Done : Outcome::Failed;
}

// What has become of a record. Its objects lie on top of the current layer.
struct Converted {
    Converted(Outcome outcome) : outcome(outcome) {}
    Converted(ObjectRef object) : outcome(DoneIf(object != kNoObject)), object(object) {}
    explicit operator bool() const { return outcome == Outcome::Done; }

    Outcome outcome;
    ObjectRef object = kNoObject;
    ObjectRef companion = kNoObject; // goes wherever the object goes
};

// What lasts for one request.
struct Reader {
    LegacyDocState state;
    ObjectProgress progress;
    Status errorByte = kNoError; // why it failed, when that is known
    bool foundUnrecognised = false;
    bool guideUnitFlag = false; // the file's points are 1/75 inch
    int32_t groupDepth = 0, frameDepth = 0;
    bool hasCheckedFrameOwner = false;

    std::vector<bool> visited = std::vector<bool>(INT16_MAX + 1);
    std::unordered_map<int16_t, ObjectRef> convertedObjectMap; // those with ports for connectors
    std::vector<std::pair<int16_t, ObjectRef>> connectorMap;
    std::unordered_map<int16_t, ObjectRef> convertedTextMap;    // frames of chains
    std::vector<std::pair<ObjectRef, LayerRef>> linkedTextList; // one frame of each chain
    std::vector<ObjectRef> macroObjects;
    std::vector<OwnerCode> missingToolCodes;

    // Whether the module is there; one that isn't is listed for the document checker.
    bool NeedTool(OwnerCode code);
    void SendMissingToolCodes() const;
};

inline const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}
ColorSpec ToColor(RGBColor rgb);

// One that isn't installed stays on the document's list under its name, for the document checker to match.
int16_t FontNumberOf(const std::string& name);

// From points of 1/75 inch.
Fixed Scale72of75(Fixed value);
FixedRect Scale72of75(const FixedRect& rect);

// Objects.cpp: any record. One that is left out for its data sets foundUnrecognised.
bool ConvertLayerObjects(Reader& reader, int32_t layer);
Converted ConvertRecord(Reader& reader, int16_t number, const ObjectRecord& record);
Converted ConvertByType(Reader& reader, int16_t number, const ObjectRecord& record);
void FinishObject(Reader& reader, const ObjectRecord& record, ObjectRef object);
void DisposeConverted(const Converted& converted);

// An object of a kind with the record's bounds; -1 without memory.
ObjectRef NewObjectOfRecord(const Reader& reader, const ObjectRecord& record, int16_t kind);

// The object when the outcome is Done; otherwise it is disposed of.
Converted KeepIfDone(ObjectRef object, Outcome outcome);

// Shapes.cpp. Converters that are given an object fill it.
Outcome ConvertLine(Reader& reader, const ObjectRecord& record, ObjectRef object);
Outcome ConvertBoxedShape(Reader& reader, const ObjectRecord& record, ObjectRef object);
Outcome ConvertPolygon(Reader& reader, const ObjectRecord& record, ObjectRef object, int32_t pointsLeftOut);
bool SetPoints(ObjectRef object, const std::vector<ZVFixedPoint>& points);
bool ApplyPenAndShape(const Reader& reader, const ObjectRecord& record, ObjectRef object);

// Inks.cpp, Fills.cpp
Outcome ApplyPenAndFill(Reader& reader, const ObjectRecord& record, ObjectRef object);
OwnerCode GetFillChainCode(const LegacyDocState& state, const ObjectRecord& record); // 0 without such a fill
Outcome ConvertLegacyGradient(Reader& reader, const ObjectRecord& record, ObjectRef object);
Outcome ConvertLegacyHatch(Reader& reader, const ObjectRecord& record, ObjectRef object);

// Images.cpp
Converted ConvertPaintObject(Reader& reader, const ObjectRecord& record);

// Texts.cpp
Converted ConvertLegacyText(Reader& reader, int16_t number, const ObjectRecord& record);
void RegisterTextFlows(const Reader& reader);
void ConvertNamedStyles(const Reader& reader, int16_t styleObject);

// ToolObjects.cpp, Dimensions.cpp, Connectors.cpp
Converted ConvertPathText(Reader& reader, const ObjectRecord& record);
Outcome ConvertToolObject(Reader& reader, int16_t number, const ObjectRecord& record, ObjectRef object);
Converted ConvertCube(Reader& reader, const ObjectRecord& record);
Converted NewPlaceholder(const Reader& reader, const ObjectRecord& record);
Outcome ConvertDimObject(Reader& reader, const ObjectRecord& record, ObjectRef object);
Outcome ConvertMeasuringLine(const Reader& reader, const LegacyLine& line, ObjectRef object);
void RememberConnectableObject(Reader& reader, int16_t number, const ObjectRecord& record, ObjectRef object);
void RelinkConnectors(Reader& reader);

// Foreign.cpp, ParallelLines.cpp
Converted ConvertSavedObject(Reader& reader, const ObjectRecord& record);
Converted ConvertMetafile(Reader& reader, const ObjectRecord& record);
Converted ConvertPicturePlaceholder(Reader& reader, const ObjectRecord& record);
Converted ConvertOleObject(Reader& reader, const ObjectRecord& record);
Converted ConvertParallelLines(Reader& reader, const ObjectRecord& record);

// Layers.cpp
struct ShowSettings {
    int16_t flags = 0, time = 0;
    int16_t masterLayer = 0; // 0 for none
};
bool ConvertByLayers(Reader& reader, int32_t layersBelow);
bool ConvertIntoSlides(Reader& reader, const std::optional<ShowSettings>& show);

// Settings.cpp
void ApplyLegacyDocumentSettings(const Reader& reader);
void ApplyGuidesToPages();
void ApplyGridToPages();

// Macros.cpp
bool ConvertEmbeddedMacros(Reader& reader);

// Question.cpp: the kind of the new document; none when the user cancels.
std::optional<int16_t> AskImportKind();
