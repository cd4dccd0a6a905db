/*
 * Puts a state on the status line and takes it off again, at the latest when the object is
 * destroyed. `ActivityState` keeps a bare pointer to each held state, so the release in the
 * destructor is essential.
 */
#include "App/Activity/StatusHold.h"

#include "App/Activity/ActivityState.h"

StatusHold::StatusHold(ActivityState &activity) : m_activity(&activity) {}

StatusHold::~StatusHold()
{
    end();
}

void StatusHold::show(Importance importance, const QString &line)
{
    // Repeating the same state must not renew its number, or it would move ahead of equals.
    if (!m_activity || (isHeld() && m_importance == importance && m_line == line))
        return;
    m_importance = importance;
    m_line = line;
    m_activity->hold(*this);
}

void StatusHold::end()
{
    if (isHeld() && m_activity)
        m_activity->release(*this);
    m_since = 0;
}

void StatusHold::settle()
{
    // Worked out before `end`, which sets `m_since` to 0. With `m_since` 12 and latest news 10 the
    // line is told; with news 13 the newer one stays.
    const bool isLatest = isHeld() && m_activity && m_since > m_activity->latestNews();
    end();
    if (isLatest)
        m_activity->tellNews(m_line);
}
