#pragma once

#include <functional>

enum class Permission { Microphone, SpeechRecognition, Accessibility };

/// What the user must allow before the program may use it. This base class stands for a desktop that asks for nothing.
/// Safe from any thread.
class Permissions
{
public:
    virtual ~Permissions() = default;

    virtual bool isGranted(Permission) const { return true; }
    /// Not granted only because the user was never asked.
    virtual bool isUndecided(Permission) const { return false; }
    /// Has the system ask the user; the answer shows in `isGranted`. `answered` may run at once, or on any thread.
    virtual void request(Permission, std::function<void()> answered = {})
    {
        if (answered)
            answered();
    }
};
