#pragma once

#include "Settings/HotkeyBinding.h"

#include <QObject>

#include <functional>
#include <optional>

class Clock;
class Keys;

/// Tells when the press-to-type key goes down and comes up, in whatever program. Main thread only.
class HotkeyService : public QObject
{
public:
    HotkeyService(Keys &keys, Clock &clock) : m_keys(keys), m_clock(clock) {}

    /// Takes the place of the former binding, whose hold is released first.
    void registerBinding(const HotkeyBinding &binding);
    /// Calls nobody, not even during a hold.
    void unregister();

    bool isDown() const { return m_isDown; }
    /// Seconds of `Clock::elapsed`.
    std::optional<double> lastPressUptime() const { return m_lastPressUptime; }

    std::function<void(bool isPressed)> onToggle;
    /// In place of the release: the held modifier served to type a character, as AltGr does for "@".
    std::function<void()> onDiscard;

private:
    struct HotkeyMode
    {
        KeyCode keyCode = Key::rightOption;
        ModifierFlags modifiers = 0;
        bool ignoresModifiers = true; ///< Right Option and Right Command count whatever else is held
    };

    void handle(const KeyEvent &event);
    void handleKeyCombo(const KeyEvent &event);
    bool bringsModifier(const KeyEvent &event) const;
    bool isModifierPressed(const KeyEvent &event) const;
    void press();
    void release();
    void discard();
    bool endHold();
    double uptime() const;

    Keys &m_keys;
    Clock &m_clock;
    HotkeyMode m_mode;
    QMetaObject::Connection m_listening;
    bool m_isDown = false;
    bool m_hasTyped = false; ///< a character, since the key last went down or up
    std::optional<double> m_lastPressUptime;
    double m_eventTime = 0;
    std::optional<double> m_lastToggle; ///< in the time of the events: a busy program handles several at once
};
