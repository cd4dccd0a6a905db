#pragma once

/// Plays speech.
class Speaker
{
public:
    virtual ~Speaker() = default;
};
