#pragma once

enum class Permission { Microphone, SpeechRecognition, Accessibility };

/// What the user must allow before the program may use it. As it stands: a desktop that asks for nothing.
/// Safe from any thread.
class Permissions
{
public:
    virtual ~Permissions() = default;

    virtual bool isGranted(Permission) const { return true; }
    /// Has the system ask the user; the answer shows in `isGranted`.
    virtual void request(Permission) {}
    /// Whether a grant can stay bound to an earlier copy of the program.
    virtual bool canGoStale() const { return false; }
};
