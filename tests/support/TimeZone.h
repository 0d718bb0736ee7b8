#pragma once
// Puts the device into a time zone with summer time: one hour ahead of UTC, two from the last Sunday of March to that
// of October.
#include <cstdlib>
#include <ctime>

class TimeZone
{
  public:
    TimeZone() { Travel("CET-1CEST,M3.5.0,M10.5.0/3"); }
    TimeZone(const TimeZone&) = delete;
    ~TimeZone()
    {
        unsetenv("TZ");
        tzset();
    }

    static void Travel(const char* zone)
    {
        setenv("TZ", zone, 1);
        tzset();
    }
};
