#pragma once

/// The voices that the system has by itself.
class SystemVoice
{
public:
    virtual ~SystemVoice() = default;
};
