#pragma once

#include "Settings/HotkeyBinding.h"
#include "Platform/Published.h"

#include <memory>

/// Waits for the key that is to become a hotkey, in whichever program it is pressed. It stores nothing.
class HotkeyRecorder : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, recording, setRecording)

public:
    Q_INVOKABLE void startRecording();
    Q_INVOKABLE void stopRecording();

    Q_SIGNAL void captured(const HotkeyBinding &binding);

private:
    void handle(KeyEvent &event);

    std::optional<HotkeyBinding> m_modifier; ///< held down; if it is released without another key, it is the hotkey
    std::unique_ptr<QObject> m_attempt; ///< as long as it lives, key events and the time-out are received
};
