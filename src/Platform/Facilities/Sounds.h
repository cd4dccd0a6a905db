#pragma once

enum class Sound { Tink, Pop, Glass };

/// Short signals of the system. Without a speaker they are left out.
class Sounds
{
public:
    virtual ~Sounds() = default;

    /// Returns at once. Main thread only.
    virtual void play(Sound) {}
};
