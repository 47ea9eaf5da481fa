// The groups of one entity, with the values that all kinds of entity write alike.
#pragma once

#include "Core/API/Types.h"
#include "TOOLPROJ/DXF/Import/Coordinates.h"

#include <array>
#include <bitset>
#include <string>
#include <utility>

class DxfEntity {
public:
    // Reads the entity whose name was read last, up to the name of the next one. A transform is that of the
    // insert whose block the entity belongs to, null outside of blocks.
    explicit DxfEntity(const DxfBlockTransform* transform, bool selectsLayer = true);

    const std::string& Text(int16_t code) const { return texts[size_t(code)]; } // 1 to 8
    const std::string& Comment() const { return comment; }
    const DxfVector& Point(int16_t code) const { return points[size_t(code - kFirstPoint)]; } // 10 to 18
    double Real(int16_t code, double otherwise) const {
        return Has(code) ? reals[size_t(code - kFirstReal)] : otherwise;
    }
    int16_t Integer(int16_t code, int16_t otherwise) const {
        return Has(code) ? integers[size_t(code - kFirstInteger)] : otherwise;
    }
    bool Has(int16_t code) const { return given[size_t(code)]; }

    // The entity's own colour, or that of its layer.
    int16_t Color() const;

    // New objects go to the entity's layer from now on.
    void SelectLayer() const;

    // Its line type or that of its layer, as FindDxfLineType answers it.
    int16_t LineType() const;

    // For kinds whose points are those of the drawing, whatever their extrusion.
    void UseDrawingAxes() { normal = std::exchange(extrusion, {0, 0, 1}); }

    // By how much its insert enlarges it, as the mean of all directions.
    double InsertScale() const;

    // From the entity's axes to the drawing, and on to the page.
    DxfVector ToDrawing(const DxfVector& point) const;
    ZVFixedPoint ToPage(const DxfVector& point) const { return DxfPointToPage(ToDrawing(point)); }

    const DxfBlockTransform* const transform;
    DxfVector extrusion{0, 0, 1};
    DxfVector normal{0, 0, 1}; // the extrusion that the drawing's axes replaced

private:
    static constexpr int16_t kFirstPoint = 10, kFirstReal = 40, kFirstInteger = 60;
    void Take(int16_t code, std::string_view value);

    std::array<std::string, 9> texts;
    std::string comment;
    std::array<DxfVector, 9> points;
    std::array<double, 20> reals;
    std::array<int16_t, 20> integers;
    std::bitset<80> given;
};
