// Runs that share a settings folder write it one after the other.
#pragma once

// While this lives, no other run writes settings; what is read now, stays so. A folder that can't be locked
// is written all the same, and nobody waits for ever.
class SettingsLock {
public:
    SettingsLock();
    ~SettingsLock();
    SettingsLock(const SettingsLock&) = delete;
    SettingsLock& operator=(const SettingsLock&) = delete;

private:
    int folder = -1;
};
