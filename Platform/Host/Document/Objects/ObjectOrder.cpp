#include "Platform/Host/Document/Objects/ObjectOrder.h"

#include "Platform/Host/Document/Objects/Model.h"

#include <algorithm>

constexpr size_t kLongestRun = 512;

ObjectOrder::ObjectOrder() : place(&Object::place) {}

Object* ObjectOrder::At(int32_t index) const {
    if (index < 0 || index >= count) return nullptr;
    for (const auto& run : runs) {
        if (size_t(index) < run->objects.size()) return run->objects[index];
        index -= int32_t(run->objects.size());
    }
    return nullptr;
}

int32_t ObjectOrder::IndexOf(const Object& object) const {
    int32_t before = 0;
    for (const auto& run : runs) {
        if (run.get() == (object.*place).run)
            return before + int32_t(std::ranges::find(run->objects, &object) - run->objects.begin());
        before += int32_t(run->objects.size());
    }
    return -1;
}

void ObjectOrder::Insert(int32_t index, Object& object) {
    size_t at = size_t(std::clamp(index, 0, count));
    size_t number = 0;
    if (index >= count && !runs.empty()) { // the top is found without a walk
        number = runs.size() - 1;
        at = runs.back()->objects.size();
    }
    while (number + 1 < runs.size() && at > runs[number]->objects.size())
        at -= runs[number++]->objects.size();
    if (runs.empty()) runs.push_back(std::make_unique<Run>(Run{this, {}}));

    if (Run& full = *runs[number]; full.objects.size() == kLongestRun) {
        // On top of all others, as most objects come, a new run starts; elsewhere the run is halved.
        const bool isTop = number + 1 == runs.size() && at == kLongestRun;
        const size_t kept = isTop ? kLongestRun : kLongestRun / 2;
        auto rest =
            std::make_unique<Run>(Run{this, {full.objects.begin() + ptrdiff_t(kept), full.objects.end()}});
        for (Object* moved : rest->objects) (moved->*place).run = rest.get();
        full.objects.resize(kept);
        runs.insert(runs.begin() + ptrdiff_t(number) + 1, std::move(rest));
        if (at > kept || isTop) {
            at -= kept;
            ++number;
        }
    }
    Run& run = *runs[number];
    run.objects.insert(run.objects.begin() + ptrdiff_t(at), &object);
    (object.*place).run = &run;
    ++count;
}

void ObjectOrder::Remove(Object& object) {
    Run& run = *(object.*place).run;
    run.objects.erase(std::ranges::find(run.objects, &object));
    (object.*place).run = nullptr;
    --count;
    if (run.objects.empty())
        runs.erase(std::ranges::find_if(runs, [&](const auto& each) { return each.get() == &run; }));
}
