#pragma once

#include "Platform/Facilities/Bundle.h"
#include "Platform/Facilities/Clock.h"
#include "Platform/Facilities/Preferences.h"
#include "Platform/Facilities/Processes.h"
#include "Platform/Facilities/Screens.h"
#include "Platform/Facilities/Secrets.h"
#include "Platform/Storage/Folders.h"

#include <functional>
#include <list>
#include <memory>
#include <mutex>

class Accessibility;
class Alerts;
class Applications;
class Calendar;
class HostLoad;
class Keys;
class Mail;
class Microphone;
class Notes;
class Notifications;
class Opener;
class Pasteboard;
class Permissions;
class Power;
class ScreenCapture;
class Sounds;
class Speaker;
class SystemSpeech;
class SystemVoice;
class Terminals;
class Tray;
class Windows;

/// What the program asks of the operating system, and what exists once in the process.
/// Rules and types get what they need of it as arguments; only services and state come here.
class Platform
{
public:
    /// Every facility answers "none" until a better one takes its place.
    explicit Platform(std::unique_ptr<Clock> clock);
    ~Platform();
    Platform(const Platform &) = delete;
    Platform &operator=(const Platform &) = delete;

    /// The facilities of this desktop. Needs an application object.
    static std::unique_ptr<Platform> ofThisSystem();
    /// Adds the user's preferences and secrets, before anybody asks for one. Two copies must not both have them open.
    void openStoresOfThisSystem();

    /// The only platform that exists, from its construction to its end.
    static Platform &current();

    /// The only `T` of this process, made by the first call, from any thread. These objects end with the platform, the
    /// newest first, so every test starts without them. An object with a thread of its own must ask for what the thread
    /// uses before starting it.
    template<typename T>
    T &shared()
    {
        static const char type = 0; // typeid can't tell apart two files' private types of one name
        return *static_cast<T *>(
            sharedObject(&type, [] { return std::static_pointer_cast<void>(std::make_shared<T>()); }));
    }

    Bundle bundle;
    Folders folders;
    std::unique_ptr<Clock> clock;
    std::unique_ptr<Preferences> preferences;
    std::unique_ptr<Secrets> secrets;
    std::unique_ptr<Processes> processes;
    std::unique_ptr<Screens> screens;
    std::unique_ptr<Keys> keys;
    std::unique_ptr<Windows> windows;
    std::unique_ptr<Applications> applications;
    std::unique_ptr<Notifications> notifications;
    std::unique_ptr<Alerts> alerts;
    std::unique_ptr<Tray> tray;
    std::unique_ptr<Opener> opener;
    std::unique_ptr<Pasteboard> pasteboard;
    std::unique_ptr<Permissions> permissions;
    std::unique_ptr<HostLoad> hostLoad;
    std::unique_ptr<Power> power;
    std::unique_ptr<Accessibility> accessibility;
    std::unique_ptr<Terminals> terminals;
    std::unique_ptr<Microphone> microphone;
    std::unique_ptr<Sounds> sounds;
    std::unique_ptr<SystemSpeech> systemSpeech;
    std::unique_ptr<SystemVoice> systemVoice;
    std::unique_ptr<Speaker> speaker;
    std::unique_ptr<ScreenCapture> screenCapture;
    std::unique_ptr<Calendar> calendar;
    std::unique_ptr<Notes> notes;
    std::unique_ptr<Mail> mail;

private:
    struct Shared
    {
        const void *type;
        std::once_flag made = {};
        void *object = nullptr;
        std::shared_ptr<void> owner = {};
    };
    void *sharedObject(const void *type, const std::function<std::shared_ptr<void>()> &make);

    std::mutex m_guard;
    std::list<Shared> m_shared;
};
