#pragma once

#include "Core/API/ZVTOOL.h"

// Memory for the work on one rectangle. The user is told when there is none.
template <class Element> class Scratch {
public:
    explicit Scratch(int64_t count) : status(host->NewBlock(&block, count * int64_t(sizeof(Element)))) {
        constexpr int32_t kApplyTheFilter = 14207; // one of the host's texts
        if (status) host->ReportError(status, LoadResString(kApplyTheFilter), nullptr);
    }
    ~Scratch() {
        if (!status) host->DisposeBlock(block);
    }
    Scratch(const Scratch&) = delete;
    Scratch& operator=(const Scratch&) = delete;

    Element* Data() { return static_cast<Element*>(static_cast<void*>(block)); }

private:
    AnyBlock block;

public:
    const Status status;
};
