// Texts follow the styles that they name, apart from the attributes that they were given themselves.
#pragma once

#include "TOOLPROJ/typesheet/Styles/Styles.h"

// All texts of the document that use one of the styles; the open change keeps them as they were.
void RefreshTexts(const std::vector<TypeStyleRef>& styles);
void RefreshTexts(const std::vector<ParagraphStyleRef>& styles);

// What new texts begin with.
void RefreshDefaults(const std::vector<TypeStyleRef>& styles);
void RefreshDefaults(const std::vector<ParagraphStyleRef>& styles);

// Neither texts nor the defaults name the style afterwards.
void ClearStyleRefs(TypeStyleRef style);
void ClearStyleRefs(ParagraphStyleRef style);
