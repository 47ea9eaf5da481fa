// Object styles: named sets of inks and line style. The host keeps them; the page has a list of the visible
// ones.
#pragma once

#include "TOOLPROJ/objectpanel/Module.h"

namespace objectspecs {

constexpr uint32_t kStyleLine = kStyleStroke | kStyleDash | kStyleArrow;

// The parts of a line style that owns its blocks.
struct LineParts : LineStyleDescription {
    explicit LineParts(AttributeRef lineStyle) : LineStyleDescription{} {
        if (lineStyle) host->GetLineStyleDescription(lineStyle, this);
    }
    LineParts(const LineParts&) = delete;
    LineParts& operator=(const LineParts&) = delete;
    ~LineParts() { host->DisposeLineStyleDescription(this); }
};

// Page.cpp
void LoadStyles(const char* chosenName = nullptr); // null keeps the choice
void ForgetStyles();
bool HasChosenStyle();
ObjectStyleRecord ChosenStyle(); // all zero for none
bool IsStyleName(const std::string& name);
std::string NameOfInk(AttributeRef ink); // or its colour in words

// Changes.cpp
void ApplyChosenStyle();
void DeleteChosenStyle();
void ReplaceChosenStyle(const ObjectStyleRecord& edited);

// Dialogs.cpp
bool MayDefineStyle(); // from the selected object
void DefineStyle();
void EditChosenStyle();

} // namespace objectspecs
