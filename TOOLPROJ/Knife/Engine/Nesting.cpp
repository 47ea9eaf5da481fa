// Finds the face in which each component lies.
#include "TOOLPROJ/Knife/Engine/Rays.h"
#include "TOOLPROJ/Knife/Engine/Subdivision.h"

#include <list>
#include <memory>
#include <set>

namespace knife {

namespace {

// The innermost bounded face around a component: of all components, and of those that come before it.
struct Containers {
    int ofAll = kNoFace, ofEarlier = kNoFace;
};

class ContainerSearch {
public:
    ContainerSearch(const Graph& all, const Subdivision& faces)
        : graph(all), traced(faces), components(BoxesOfComponents()), targets(faces.outerFaces.size()) {}

    Containers Find(int component) {
        const Point start = graph.StartPoint(traced.WalkOf(traced.outerFaces[component]).front());
        Containers found;
        components.ForEachTouching({start, start}, [&](int other) {
            const int face = other == component ? kNoFace : FaceAround(start, other);
            KeepInner(found.ofAll, face);
            if (other < component) KeepInner(found.ofEarlier, face);
        });
        return found;
    }

private:
    std::vector<Box> BoxesOfComponents() const {
        std::vector<Box> boxes;
        for (const int face : traced.outerFaces) {
            Box box = graph.BoxOf(EdgeOf(traced.WalkOf(face).front()));
            for (const Run run : traced.WalkOf(face)) box = box.United(graph.BoxOf(EdgeOf(run)));
            boxes.push_back(box);
        }
        return boxes;
    }

    // The bounded face of a component whose walk a ray from the point crosses an odd number of times.
    int FaceAround(Point point, int component) {
        std::unique_ptr<RayTargets>& edges = targets[component];
        if (!edges) edges = std::make_unique<RayTargets>(graph, traced.components[component]);
        const bool isVertical = edges->Bounds().IsWide(); // the short way out
        std::set<int> odd;
        for (const int edge : edges->CrossedBy({point, isVertical}))
            for (const int face : {traced.faceOf[Forwards(edge)], traced.faceOf[Backwards(edge)]})
                if (!odd.insert(face).second) odd.erase(face);
        odd.erase(traced.outerFaces[component]);
        return odd.empty() ? kNoFace : *odd.begin();
    }

    void KeepInner(int& inner, int face) const {
        if (face != kNoFace && (inner == kNoFace || traced.faces[face].area < traced.faces[inner].area))
            inner = face;
    }

    const Graph& graph;
    const Subdivision& traced;
    BoxTree components;
    std::vector<std::unique_ptr<RayTargets>> targets; // by component; made when first needed
};

std::vector<Containers> FindContainers(const Graph& graph, const Subdivision& traced) {
    std::vector<Containers> containers(traced.outerFaces.size());
    if (containers.size() < 2) return containers;
    ContainerSearch search(graph, traced);
    for (int component = 0; component < std::ssize(containers); ++component)
        containers[component] = search.Find(component);
    return containers;
}

// Each component in turn goes right behind the one that holds it so far, or else to the front.
std::list<int> OrderComponents(const Subdivision& traced, const std::vector<Containers>& containers) {
    std::list<int> order;
    std::vector<std::list<int>::iterator> places;
    for (int component = 0; component < std::ssize(containers); ++component) {
        const int face = containers[component].ofEarlier;
        const auto place = face == kNoFace ? order.begin() : std::next(places[traced.faces[face].component]);
        places.push_back(order.insert(place, component));
    }
    return order;
}

} // namespace

void NestFaces(const Graph& graph, Subdivision& traced) {
    const std::vector<Containers> containers = FindContainers(graph, traced);
    const Buckets boundedFaces(static_cast<int>(containers.size()), [&](auto put) {
        for (int face = 0; face < std::ssize(traced.faces); ++face)
            if (!traced.faces[face].IsOuter()) put(traced.faces[face].component, face);
    });

    std::vector<size_t> regionOf(traced.faces.size());
    traced.regions = {{kNoFace}};
    for (const int component : OrderComponents(traced, containers))
        for (const int face : boundedFaces[component]) {
            regionOf[face] = traced.regions.size();
            traced.regions.push_back({face});
        }
    for (size_t component = 0; component < containers.size(); ++component) {
        const int face = containers[component].ofAll;
        traced.regions[face == kNoFace ? 0 : regionOf[face]].children.push_back(traced.outerFaces[component]);
    }
}

} // namespace knife
