// The host application as the command line and the tests run it.
//
//     Application application;
//     application.LoadModules({"build/run/bin/pixelfx.ZVT"});
//     application.Send(FourCC("filt"), kMsgRunMenuCommand, &command);
#pragma once

#include "Core/API/Types.h"

#include <string>
#include <vector>

class Application {
public:
    // The interface version is what HostGlobals.currentToolInterface tells the modules; 0 is an old host. One
    // application runs at a time; it begins without any document.
    explicit Application(uint8_t toolInterface = 7);

    ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    // Tells the modules that the application quits, and saves what is kept. False when the user was told of a
    // failure, now or before. The destructor does it otherwise, then unloads the modules and forgets all.
    bool Quit();

    // Loads module files, in this order. First all publish their suites, then all install themselves. A file
    // that can't be used is reported with an alert and left out.
    void LoadModules(const std::vector<std::string>& paths);
    void LoadModulesOf(const std::string& folder);

    // Sends a message to the module with a tool code, then makes the calls that were put off; -1 when it
    // isn't loaded.
    int32_t Send(OwnerCode code, uint32_t message, void* params = nullptr, void* auxData = nullptr);

private:
    bool isRunning = true;
};
