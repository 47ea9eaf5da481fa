// What a person does with the layers of the current page. Each is one change that can be undone; the user is
// told when it can't be done.
#pragma once

#include "Platform/Host/Document/Objects/Model.h"

void MakeLayer(const std::string& name); // on top of the others, and chosen

// New objects go to the chosen layer, and the commands below are for it.
void ChooseLayer(Layer& layer);

void NameLayer(const std::string& name);
void LockLayer(bool locks);
void ShowLayer(bool shows);
void DeleteLayer(); // with its objects

void DeleteFrontPage(); // likewise
