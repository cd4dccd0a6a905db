#include "Dictation/HotkeyService.h"

#include "Platform/Facilities/Clock.h"
#include "Platform/Facilities/Keys.h"

#include <cmath>

static constexpr double debounce = 0.05;
static constexpr ModifierFlags fourFlags = Modifier::shift | Modifier::control | Modifier::option | Modifier::command;

/// Letters, digits, signs and the space bar, also those of the number pad.
static bool isCharacterKey(KeyCode code)
{
    constexpr KeyCode tab = 48, lastOfMainBlock = 50;
    constexpr KeyCode firstOfPad = 65, numLock = 71, lastOfPad = 92;
    if (code <= lastOfMainBlock)
        return code != Key::enter && code != tab;
    return code >= firstOfPad && code <= lastOfPad && code != numLock && code != Key::keypadEnter;
}

void HotkeyService::registerBinding(const HotkeyBinding &binding)
{
    release();
    unregister();

    constexpr ModifierFlags plain = Modifier::control | Modifier::option | Modifier::command;
    const bool isAlone = binding.mode == HotkeyBinding::Mode::SingleModifier;
    const bool isRightKey = binding.primaryKeyCode == Key::rightOption || binding.primaryKeyCode == Key::rightCommand;
    m_mode = {.keyCode = binding.primaryKeyCode,
              .modifiers = binding.requiredModifiers,
              .ignoresModifiers = isAlone && isRightKey && !(binding.requiredModifiers & ~plain)};
    m_listening = connect(&m_keys, &Keys::keyEvent, this, &HotkeyService::handle);
    m_keys.reserve(this, binding.combination());
}

void HotkeyService::unregister()
{
    disconnect(std::exchange(m_listening, {}));
    m_keys.reserve(this, {});
    m_isDown = false;
}

void HotkeyService::handle(const KeyEvent &event)
{
    m_eventTime = event.timestamp;
    if (!ModifierKey::of(m_mode.keyCode))
        handleKeyCombo(event);
    else if (event.kind == KeyEvent::Kind::FlagsChanged && event.keyCode == m_mode.keyCode) {
        m_hasTyped = false;
        isModifierPressed(event) ? press() : release();
    } else if (event.kind == KeyEvent::Kind::FlagsChanged && !m_hasTyped && bringsModifier(event)) {
        if (isModifierPressed(event))
            press();
    } else if (event.kind == KeyEvent::Kind::KeyDown && !event.isRepeat && isCharacterKey(event.keyCode)) {
        m_hasTyped = true;
        discard();
    }
}

void HotkeyService::handleKeyCombo(const KeyEvent &event)
{
    if (event.keyCode != m_mode.keyCode)
        return;
    const bool hasModifiers = (event.flags & fourFlags) == (m_mode.modifiers & fourFlags);
    if (event.kind == KeyEvent::Kind::KeyDown && !event.isRepeat && hasModifiers)
        press();
    else if (event.kind == KeyEvent::Kind::KeyUp)
        release();
}

/// For "Shift + Right Alt", Shift may come second.
bool HotkeyService::bringsModifier(const KeyEvent &event) const
{
    const ModifierKey *key = ModifierKey::of(event.keyCode);
    return key && (event.flags & m_mode.modifiers & key->family & ~ModifierKey::of(m_mode.keyCode)->family);
}

bool HotkeyService::isModifierPressed(const KeyEvent &event) const
{
    // The flag of this very key, if it has one: that of both Shift keys stays on while the other one is held.
    const ModifierKey &key = *ModifierKey::of(m_mode.keyCode);
    if (!(event.flags & (key.deviceMask ? key.deviceMask : key.family)))
        return false;
    const ModifierFlags required = m_mode.modifiers & fourFlags;
    return m_mode.ignoresModifiers || !required || required == (event.flags & fourFlags);
}

void HotkeyService::press()
{
    if (m_isDown || (m_lastToggle && std::abs(m_eventTime - *m_lastToggle) < debounce))
        return;
    m_isDown = true;
    m_lastPressUptime = uptime();
    m_lastToggle = m_eventTime;
    if (onToggle)
        onToggle(true);
    if (ModifierKey::of(m_mode.keyCode))
        m_keys.keepMenusClosed();
}

void HotkeyService::release()
{
    if (endHold() && onToggle)
        onToggle(false);
}

void HotkeyService::discard()
{
    if (endHold() && onDiscard)
        onDiscard();
}

bool HotkeyService::endHold()
{
    if (m_isDown)
        m_lastToggle = m_eventTime;
    return std::exchange(m_isDown, false);
}

double HotkeyService::uptime() const
{
    return std::chrono::duration<double>(m_clock.elapsed()).count();
}
