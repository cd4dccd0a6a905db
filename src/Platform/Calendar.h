#pragma once

/// The user's calendars.
class Calendar
{
public:
    virtual ~Calendar() = default;
};
