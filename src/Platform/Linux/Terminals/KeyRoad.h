#pragma once

#include "Platform/Facilities/KeyEvent.h"
#include "Platform/Linux/Terminals/MainThread.h"
#include "Platform/Linux/Terminals/TerminalRoad.h"
#include "Platform/Linux/Terminals/TerminalWindow.h"
#include "Platform/Linux/X11/XConnection.h"

class Platform;

/// Pastes with keys. The terminal's window has the focus only for these keys, and each time it is proved that the
/// window shows the right tab.
class KeyRoad : public TerminalRoad
{
public:
    KeyRoad(const TerminalSeat &seat, Platform &platform, MainThread mainThread);
    ~KeyRoad() override;
    Q_DISABLE_COPY_MOVE(KeyRoad)

    /// False for the terminal of an editor, where Shift+Insert may not paste.
    static bool suits(const TerminalSeat &seat);

    TerminalDelivery::Road kind() const override { return TerminalDelivery::Road::Keys; }
    Handover paste(const QByteArray &text, const IsReady &isReady) override;
    Handover press(TerminalKey key, const IsReady &isReady) override;

private:
    /// Shows the tab, and proves that keys would reach it.
    Handover approach();
    bool comesIntoView();
    bool watchPresses();
    bool isProved();
    bool isKeyboardFree() const;
    bool isModifierHeld() const;
    bool isUndisturbed();
    Handover press(const QList<KeyCode> &chord);

    Platform &m_platform;
    const MainThread m_mainThread;
    const bool m_isXterm;
    TerminalWindow m_terminal;
    WindowId m_window = 0;
    QList<KeyCode> m_ownPresses; ///< keys that this has pressed, and that X has not reported yet
    bool m_isPressed = false; ///< the user has pressed a key or button since the last look
    bool m_isDisturbed = false;
    XConnection m_x;
    std::optional<quint32> m_usersWorkspace; ///< to which the desktop turns back at the end
    WindowId m_usersWindow = 0;
};
