// Making, replacing and deleting styles. Each is part of the open change.
#pragma once

#include "TOOLPROJ/typesheet/Styles/Styles.h"

// The choices of the Create Type Style dialog.
struct StyleOptions {
    bool createTypeStyle = false, createParagraphStyle = false;
    TypeStyleRef typeBasedOn;
    ParagraphStyleRef paragraphBasedOn;
    bool includeColors = false; // governs the next two
    bool includeFill = false, includeFrame = false;
    bool includeFontAttributes = false, includeTabs = false;
    std::string name;
    std::string basedOnText; // the entry that the dialog begins with
};

void CreateStyles(TypeAttributes attributes, const StyleOptions& options);

// Styles that are based on them follow, and so do all texts. A base that would close a circle is refused.
void ReplaceStyles(const TypeAttributes& attributes, const StyleOptions& options, TypeStyleRef typeStyle,
                   ParagraphStyleRef paragraphStyle);

// Styles that are based on it move to its base; they and the texts keep their looks.
void DeleteStyle(TypeStyleRef style);
void DeleteStyle(ParagraphStyleRef style);
