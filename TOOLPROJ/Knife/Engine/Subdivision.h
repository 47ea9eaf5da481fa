// How some edges of the graph divide the plane. Left, right and angles are as seen with y upwards.
#pragma once

#include "TOOLPROJ/Knife/Engine/Buckets.h"
#include "TOOLPROJ/Knife/Engine/Graph.h"

namespace knife {

constexpr int kNoFace = -1;

// A closed walk with the face on its left. Each connected part of the edges, a component, has one outer face,
// whose area isn't positive.
struct Face {
    int component;
    int firstRun, runCount; // in Subdivision::walks
    double area;

    bool IsOuter() const { return !(area > 0); }
};

// A bounded face, and the outer faces of the components that lie directly in it.
struct Region {
    int face;
    std::vector<int> children{};
};

struct Subdivision {
    std::vector<int> edges;
    Buckets leaving;           // the runs from each node; clockwise once they are sorted
    Buckets components{};      // the edges of each
    std::vector<Face> faces{}; // by component
    std::vector<Run> walks{};
    std::vector<int> faceOf{};     // by run
    std::vector<int> outerFaces{}; // by component
    std::vector<Region>
        regions{}; // each before those inside it; the first is the unbounded one, without a face

    std::span<const Run> WalkOf(int face) const {
        return std::span(walks).subspan(faces[face].firstRun, faces[face].runCount);
    }
};

Subdivision SelectEdges(const Graph& graph, std::vector<int> edges);
int CountOddNodes(const Subdivision& selected);

// Runs the stages below in their order, with the tracing of the faces between them.
void BuildRegions(const Graph& graph, Subdivision& selected);

void SortEdgesAtNodes(const Graph& graph, Subdivision& selected);
void NestFaces(const Graph& graph, Subdivision& traced);

} // namespace knife
