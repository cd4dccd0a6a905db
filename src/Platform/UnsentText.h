#pragma once

#include "Platform/Facilities/Windows.h"

#include <QDateTime>
#include <QHash>

struct KeyEvent;

/// Whether text that the user has typed into another program may still stand there unsent. This goes by the user's keys
/// alone: Return, Ctrl+C and Ctrl+U end it, and so does Backspace in the end. The tabs of a window are not told apart.
class UnsentText
{
public:
    void hear(const KeyEvent &event, WindowId window, const QDateTime &now);
    /// Brillhaven has put a text there for the user to send.
    void note(WindowId window, const QDateTime &now);

    /// With `begunBy`, only text that the user had begun by then counts.
    bool stands(WindowId window, const QDateTime &begunBy = {}) const;

private:
    struct Draft
    {
        int letters = 0;
        QDateTime begun;
    };

    QHash<WindowId, Draft> m_drafts;
};
