#pragma once

#include "Agent/Loop/TurnScope.h"
#include "Language/TurnAnswer.h"

namespace RivuderoToolLoop {

/// What the user has seen of a reply so far. It must not vanish if the service then fails.
class BegunReply
{
public:
    /// Collects the pieces that the scope gets, and passes them on.
    explicit BegunReply(TurnScope &scope)
    {
        scope.onDelta = [this, show = scope.onDelta](const QString &piece) {
            m_text += piece;
            if (show)
                show(piece);
        };
        scope.onRestart = [this, restart = scope.onRestart] {
            m_text.clear();
            if (restart)
                restart();
        };
    }
    BegunReply(const BegunReply &) = delete;
    BegunReply &operator=(const BegunReply &) = delete;

    void clear() { m_text.clear(); }

    TurnAnswer below(TurnAnswer failure) const
    {
        failure.below = TurnAnswer::written(m_text).display;
        return failure;
    }

private:
    QString m_text;
};

} // namespace RivuderoToolLoop
