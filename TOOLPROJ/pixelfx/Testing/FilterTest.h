// Runs the real filters over small pictures:
//
//     const Picture gray{kGrayMode, 1, 3, {{0, 100, 255}}};
//     EXPECT_EQ(Filter(16900, gray).planes[0], Plane({255, 155, 0}));
#pragma once

#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Images/Filters/FilterRun.h"

#include <functional>
#include <gtest/gtest.h>
#include <string>
#include <utility>
#include <vector>

// The pixels of one channel, row by row; of a bitmap image eight in a byte, each row beginning a new one.
using Plane = std::vector<uint8_t>;

struct Picture {
    ImageMode mode;
    int32_t height, width;
    std::vector<Plane> planes;  // one more than the mode has colours: the last is the transparency
    int32_t keptSelections = 0; // so many planes more, behind those

    // The same pixels each time, different in each plane.
    static Picture Noise(ImageMode mode, int32_t height, int32_t width, bool withTransparency = false);
};

// By name, as on the command line: {{"radius", "4"}}.
using FilterSettings = std::vector<std::pair<std::string, std::string>>;

class FilterTest : public testing::Test {
protected:
    FilterTest();

    // The picture after a filter, which is run with 16 bands and again with one: the bands must not show. An
    // unfinished run leaves its status, and the picture as it was.
    Picture Filter(int32_t propertyListId, const Picture& picture, const FilterSettings& settings = {});

    // The same with the filter's dialog, once, where `act` does what a person would (see
    // Windows/User/Person.h); then the dialog is accepted.
    Picture FilterWithDialog(int32_t propertyListId, const Picture& picture,
                             const std::function<void(HWND dialog)>& act = {});

    // What is selected after a menu command that changes the selection, a byte for each pixel; empty for
    // nothing.
    Plane Select(int32_t command, const Picture& picture, const std::function<void(HWND dialog)>& act = {});
    // The same after the message by which other modules ask for such a command.
    Plane SelectByMessage(uint32_t message, const Picture& picture,
                          const std::function<void(HWND dialog)>& act = {});

    Status status = kNoError;            // of the latest run
    bool wasDimmed = false;              // the latest menu command
    FilterValues recorded;               // what it recorded
    FilterValues played;                 // a recording for the next runs to take
    Plane selection;                     // a byte for each pixel, before the next runs; empty for none
    std::vector<int32_t> editedChannels; // by the next runs; empty: the colours together
    int32_t done = 0, total = 0;         // what it told of its progress at last

private:
    Plane SelectAfter(const std::function<void()>& command, const Picture& picture,
                      const std::function<void(HWND dialog)>& act);
    Status Run(int32_t propertyListId, AnyBlock& parameters, bool withDialog, int32_t bands,
               Picture& picture);

    Application application;
};
