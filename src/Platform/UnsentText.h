#pragma once

#include "Platform/Facilities/Windows.h"

#include <QDateTime>
#include <QHash>

struct KeyEvent;

/// Whether something that the user wrote into other programs still stands there, told by his keys alone: what he pastes
/// with the mouse is not known. The tabs of a window are not told apart.
class UnsentText
{
public:
    enum class SentBy { Return, AltReturnToo };

    void hear(const KeyEvent &event, WindowId window, const QDateTime &now);
    /// Something of ours was put there for him to send.
    void note(WindowId window, const QDateTime &now);

    /// At that time, or now if there is none.
    bool stands(WindowId window, SentBy sentBy = SentBy::Return, const QDateTime &at = {}) const;
    /// Whether he had put a draft aside by Ctrl+S, as Claude Code does until its next prompt.
    bool isPutAside(WindowId window, const QDateTime &at = {}) const
    {
        return m_written.value(window).putAside.holds(at);
    }

private:
    class Fact
    {
    public:
        bool holds(const QDateTime &at) const;
        void set(bool holds, const QDateTime &now);

    private:
        QList<QDateTime> m_changes;
    };
    struct Draft
    {
        Fact stands;
        int length = 0; ///< in characters, or more
    };
    struct Written
    {
        Draft drafts[2]; ///< by what sends them
        Fact putAside;
        QDateTime lastKey;
    };

    static int lengthAfter(const KeyEvent &event, int length, bool isAfterPause, SentBy sentBy);

    QHash<WindowId, Written> m_written;
};
