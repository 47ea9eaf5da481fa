// Gives the things behind handles their 4-byte numbers.
#pragma once

#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <memory>
#include <vector>

// A number tells its kind (the top byte), and names one thing only: when a place is used again its number
// changes, so that a handle kept too long finds nothing. A number comes back after some 65,000 others, since
// places rest before they are used again.
template <class Thing> class HandleTable {
public:
    explicit HandleTable(uint8_t kind) : kind(kind) {}

    uint32_t Add(std::unique_ptr<Thing> thing) {
        size_t place = places.size();
        const bool isFull = place > kPlaceMask;
        if (isFull ? free.empty() : free.size() < kRestingPlaces) {
            if (isFull) EndWithoutNumbers();
            places.emplace_back();
        } else {
            place = free.front();
            free.pop_front();
        }
        places[place].thing = std::move(thing);
        return NumberOf(place);
    }

    Thing* Find(uint32_t number) const {
        const size_t place = number & kPlaceMask;
        return place < places.size() && NumberOf(place) == number ? places[place].thing.get() : nullptr;
    }

    // The thing leaves the table and goes when the caller drops it.
    std::unique_ptr<Thing> Remove(uint32_t number) {
        if (!Find(number)) return nullptr;
        const size_t place = number & kPlaceMask;
        std::unique_ptr<Thing> thing = std::move(places[place].thing);
        places[place].uses++;
        free.push_back(place);
        return thing;
    }

    size_t Count() const { return places.size() - free.size(); }

private:
    static constexpr int kPlaceBits = 18;
    static constexpr uint32_t kPlaceMask = (1u << kPlaceBits) - 1;
    static constexpr size_t kRestingPlaces = 1024;

    struct Place {
        std::unique_ptr<Thing> thing;
        uint32_t uses = 0;
    };

    // Only a program that never lets go of anything comes so far.
    [[noreturn]] static void EndWithoutNumbers() {
        std::fprintf(stderr, "More than %u handles of one kind are in use.\n", kPlaceMask + 1);
        std::abort();
    }

    uint32_t NumberOf(size_t place) const {
        return uint32_t(kind) << 24 | (places[place].uses & 0x3F) << kPlaceBits | uint32_t(place);
    }

    uint8_t kind;
    std::vector<Place> places;
    std::deque<size_t> free;
};
