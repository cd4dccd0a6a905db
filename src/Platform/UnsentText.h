#pragma once

#include "Platform/Facilities/Windows.h"

#include <QDateTime>
#include <QHash>

struct KeyEvent;

/// Whether something that the user wrote into other programs may still stand there, told by his keys alone. Return and
/// Ctrl+C end it. The tabs of a window are not told apart.
class UnsentText
{
public:
    void hear(const KeyEvent &event, WindowId window, const QDateTime &now);
    /// Something of ours was put there for him to send.
    void note(WindowId window, const QDateTime &now);

    /// With a time, only what he had begun by then.
    bool stands(WindowId window, const QDateTime &begunBy = {}) const;

private:
    struct Draft
    {
        int letters = 0;
        QDateTime begun;
    };

    QHash<WindowId, Draft> m_drafts;
};
