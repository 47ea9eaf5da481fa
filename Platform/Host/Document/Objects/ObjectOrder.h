// Objects in an order: those of a layer or a group from the lowest up, or the selected ones.
//
// They lie in short runs, so that finding the place of one among very many, inserting and removing stay
// cheap.
#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <memory>
#include <vector>

struct Object;

class ObjectOrder {
    struct Run {
        ObjectOrder* order;
        std::vector<Object*> objects;
    };

public:
    class Place;

    // An object is in one order for each place that it has.
    ObjectOrder();
    explicit ObjectOrder(Place Object::*place) : place(place) {}
    ObjectOrder(const ObjectOrder&) = delete;
    ObjectOrder& operator=(const ObjectOrder&) = delete;

    int32_t Count() const { return count; }

    // From 0; null when there is no such object.
    Object* At(int32_t index) const;

    // The object must be in this order.
    int32_t IndexOf(const Object& object) const;

    // Puts an object that is in no order before the one at the index; an index of Count() or more is the top.
    void Insert(int32_t index, Object& object);
    void Remove(Object& object);

    // What an object keeps to be found.
    class Place {
    public:
        ObjectOrder* Order() const { return run ? run->order : nullptr; }

    private:
        friend ObjectOrder;
        Run* run = nullptr;
    };

    // Walks from the lowest to the topmost. The order must not change meanwhile.
    class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using difference_type = ptrdiff_t;
        using value_type = Object;
        using pointer = Object*;
        using reference = Object&;

        Iterator(const ObjectOrder& order, size_t run) : order(&order), run(run) {}
        Object& operator*() const { return *order->runs[run]->objects[index]; }
        Iterator& operator++() {
            if (++index == order->runs[run]->objects.size()) {
                index = 0;
                ++run;
            }
            return *this;
        }
        bool operator==(const Iterator& other) const { return run == other.run && index == other.index; }

    private:
        const ObjectOrder* order;
        size_t run;
        size_t index = 0;
    };
    Iterator begin() const { return {*this, 0}; }
    Iterator end() const { return {*this, runs.size()}; }

private:
    Place Object::*place;
    std::vector<std::unique_ptr<Run>> runs; // none is empty
    int32_t count = 0;
};
