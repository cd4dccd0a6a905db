#pragma once

#include "App/Hotkeys/TalkHotkeyMachine.h"
#include "Platform/DelayedWork.h"

#include <QObject>

#include <chrono>
#include <functional>

class Keys;

/// Watches the talk key: feeds key events to the machine and turns its effects into a timer and calls to the owner.
class TalkHotkeyMonitor : public QObject
{
public:
    TalkHotkeyMonitor(Keys &keys, Clock &clock);

    /// Reads the stored binding and listens, if it doesn't already.
    void start();
    /// No callback follows, not even the end of a hold.
    void stop();
    void rebind();

    /// How long the key was down, by the time stamps of its events.
    std::chrono::duration<double> held() const { return std::chrono::duration<double>(m_eventAt - m_armedAt); }

    TalkHotkeyMachine machine;

    std::function<void()> onTap; ///< too short for a hold or a toggle
    std::function<void()> onToggleTalk;
    std::function<void()> onPushToTalkStart;
    std::function<void()> onPushToTalkEnd;
    std::function<void()> onPushToTalkDiscard;
    std::function<void()> onHardCancel;
    std::function<bool()> isProcessingTurn;
    std::function<bool()> isRecordingHold;
    std::function<bool()> isSessionLive;

protected:
    struct Profile
    {
        HotkeyBinding (*loadBinding)();
        std::chrono::milliseconds holdDebounce;
        std::chrono::milliseconds toggleDebounce;
        bool rejectsHeldModifierPress;
    };
    TalkHotkeyMonitor(Keys &keys, Clock &clock, Profile profile);

private:
    void handle(KeyEvent &event);
    void fireIfOverdue(const KeyEvent &event);
    TalkHotkeyInput snapshot(const KeyEvent &event) const;
    TalkHotkeyMachine::Facts facts() const;
    bool physicalChordHeld() const;
    void apply(TalkHotkeyMachine::Effect effect);
    std::chrono::milliseconds debounce() const;
    void armDebounce();
    void fire(TalkHotkeyMachine::Facts facts);

    Keys &m_keys;
    Clock &m_clock;
    Profile m_profile;
    QMetaObject::Connection m_listening;
    DelayedWork m_pendingFire;
    double m_armedAt = 0; ///< time stamp of the press that the hold counts from
    double m_eventAt = 0; ///< time stamp of the latest event
};
