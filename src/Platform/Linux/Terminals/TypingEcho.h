#pragma once

#include "Platform/Linux/Terminals/NewWords.h"
#include "Platform/Linux/Terminals/TerminalDevice.h"

#include <deque>
#include <functional>

class Platform;
struct DesktopWindow;

/// Whether a text is seen where it is typed. A prompt for a password takes it and writes nothing back, or only
/// stars, on whichever machine it waits.
class TypingEcho
{
public:
    /// Watches the terminals of this window from now on. Only the tab in front will read what is typed.
    TypingEcho(const Platform &platform, const DesktopWindow &window, qsizetype letters);

    /// Waits for it while `isLeftAlone`: whatever the user types next is answered, too. Never on the main thread.
    bool comes(const std::function<bool()> &isLeftAlone);

private:
    struct Tab
    {
        explicit Tab(const TerminalSeat &seat) : device(seat), echoes(device.echoes()) {}

        TerminalDevice device;
        bool echoes; ///< by itself; after the user's Return it may do that again
    };

    /// None before anybody has read it.
    std::optional<bool> isSeen(const std::function<bool()> &isLeftAlone);

    const bool m_isInFront; ///< else others may cover it
    std::deque<Tab> m_tabs; ///< none in a window that is no terminal
    const NewWords m_words;
};
