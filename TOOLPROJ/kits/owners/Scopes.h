// What holds until the end of a scope, on whichever way that is left.
#pragma once

#include "Core/API/ZVTOOL.h"

#include <type_traits>
#include <utility>

// For the pairs of operations that have no owner of their own: `const OnExit end(host->EndWaitCursor);`
template <class Action> class [[nodiscard]] OnExit {
public:
    explicit OnExit(Action action) : action(std::move(action)) {}
    OnExit(const OnExit&) = delete;
    OnExit& operator=(const OnExit&) = delete;
    ~OnExit() { action(); }

private:
    Action action;
};

// Gives a variable or a global of the host another value, and puts the one before back.
template <class T> class [[nodiscard]] ReplacedValue {
public:
    ReplacedValue(T& place, std::type_identity_t<T> value)
        : place(place), before(std::exchange(place, std::move(value))) {}
    ReplacedValue(const ReplacedValue&) = delete;
    ReplacedValue& operator=(const ReplacedValue&) = delete;
    ~ReplacedValue() { place = std::move(before); }

    const T& Before() const { return before; }

private:
    T& place;
    T before;
};

// The same for an entry of a live table: `const ReplacedProcedure kept(host->DeselectAll, [] {});`
template <class Procedure> class [[nodiscard]] ReplacedProcedure : public ReplacedValue<Procedure> {
public:
    ReplacedProcedure(Procedure& entry, std::type_identity_t<Procedure> procedure)
        : ReplacedValue<Procedure>(entry, procedure) {}
};

// Keeps an object's data in place: `const ObjectLock<PointList> points(object); points->count`.
template <class Data = void> class [[nodiscard]] ObjectLock {
public:
    explicit ObjectLock(ObjectRef object)
        : object(object), data(static_cast<Data*>(host->LockObject(object))) {}
    ObjectLock(const ObjectLock&) = delete;
    ObjectLock& operator=(const ObjectLock&) = delete;
    ~ObjectLock() { host->UnlockObject(object); }

    // Null when the object has no data.
    operator Data*() const { return data; }
    Data* operator->() const { return data; }

private:
    ObjectRef object;
    Data* data;
};
