#include "Platform/Windows/Kernel.h"

#include <chrono>
#include <climits>
#include <cstring>
#include <ctime>
#include <pwd.h>
#include <string>
#include <unistd.h>

DWORD WNetGetUserA(const char*, char* user, DWORD* size) {
    const passwd* entry = getpwuid(getuid());
    const std::string name = entry ? entry->pw_name : std::to_string(getuid());
    if (*size <= name.size()) {
        *size = DWORD(name.size()) + 1;
        return ERROR_MORE_DATA;
    }
    std::strcpy(user, name.c_str());
    return NO_ERROR;
}

void GetSystemTime(SYSTEMTIME* time) {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    tm parts;
    gmtime_r(&now.tv_sec, &parts);
    *time = {WORD(parts.tm_year + 1900), WORD(parts.tm_mon + 1),       WORD(parts.tm_wday),
             WORD(parts.tm_mday),        WORD(parts.tm_hour),          WORD(parts.tm_min),
             WORD(parts.tm_sec),         WORD(now.tv_nsec / 1'000'000)};
}

int MulDiv(int value, int numerator, int denominator) {
    if (denominator == 0) return -1;
    int64_t product = int64_t(value) * numerator;
    int64_t divisor = denominator;
    if (divisor < 0) {
        product = -product;
        divisor = -divisor;
    }
    const int64_t half = product < 0 ? -divisor / 2 : divisor / 2;
    const int64_t result = (product + half) / divisor;
    return result < INT_MIN || result > INT_MAX ? -1 : int(result);
}
