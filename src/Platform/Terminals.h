#pragma once

/// Terminal programs, and the processes that run in them.
class Terminals
{
public:
    virtual ~Terminals() = default;
};
