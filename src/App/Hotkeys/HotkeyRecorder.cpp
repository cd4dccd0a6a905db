#include "App/Hotkeys/HotkeyRecorder.h"

#include "App/Hotkeys/HotkeyBindingCapture.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Platform.h"

#include <QPointer>

using namespace std::chrono_literals;

/// Only one recorder listens: two would both take the next key.
static QPointer<HotkeyRecorder> latest;

void HotkeyRecorder::startRecording()
{
    if (HotkeyRecorder *former = std::exchange(latest, this); former && former != this)
        former->stopRecording();
    Platform &platform = Platform::current();
    m_modifier.reset();
    m_attempt = std::make_unique<QObject>();
    platform.clock->after(6s, m_attempt.get(), [this] { stopRecording(); });
    // Nobody else hears the next key: it may be the present hotkey, which would open the microphone.
    Keys *keys = platform.keys.get();
    keys->listenAlone([this](KeyEvent &event) { handle(event); });
    connect(m_attempt.get(), &QObject::destroyed, keys, [keys] { keys->listenAlone({}); });
    setRecording(true);
}

void HotkeyRecorder::stopRecording()
{
    m_attempt.reset();
    setRecording(false);
}

void HotkeyRecorder::handle(KeyEvent &event)
{
    auto binding = HotkeyBindingCapture::capture(event);
    if (binding && binding->mode == HotkeyBinding::Mode::SingleModifier) { // the user may go on to press a second key
        event.isSwallowed = true;
        m_modifier = binding;
        return;
    }
    if (!binding && m_modifier && event.keyCode == m_modifier->primaryKeyCode)
        binding = m_modifier;
    if (!binding && !event.isEscape())
        return;
    event.isSwallowed = true;
    stopRecording();
    if (!event.isEscape())
        Q_EMIT captured(*binding);
}

#include "moc_HotkeyRecorder.cpp"
