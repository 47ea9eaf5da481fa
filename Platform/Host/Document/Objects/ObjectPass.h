#pragma once

struct Document;

// Lets the modules bring up to date what they keep with the document's objects; see Core/API/ObjectPass.h.
void RunObjectPass(const Document& document);
