// The property lists in which librevenge describes shapes and styles.
#pragma once

#include "Platform/GraphicsFilters/Support/Writer.h"

#include <librevenge/librevenge.h>

namespace filters {

class Properties {
public:
    Properties(const librevenge::RVNGPropertyList& list) : list(list) {}

    bool Has(const char* name) const { return list[name]; }
    std::string Word(const char* name) const { return Has(name) ? list[name]->getStr().cstr() : ""; }
    double Number(const char* name, double otherwise = 0) const;

    // In points. A percentage is one of the given length.
    double Length(const char* name, double whole = 0) const;
    Point At(const char* x, const char* y) const { return {Length(x), Length(y)}; }
    Box Frame() const;

    // "#rrggbb"; black when it isn't there.
    StreamColour Colour(const char* name) const;

    std::vector<Properties> Children(const char* name) const;

private:
    const librevenge::RVNGPropertyList& list;
};

Style StyleOf(const Properties& style, Session& session);
Path PathOf(const Properties& shape);

} // namespace filters
