/*
 * Chooses the text of the status line from held states, news and answers to the user, and keeps
 * the short activity list. Answers, news and holds draw their numbers from one counter, `m_lines`,
 * so comparing two numbers tells which came later. Each change ends in `mostImportant`, which
 * works out the line anew.
 */
#include "App/Activity/ActivityState.h"

#include "App/Activity/StatusHold.h"
#include "Platform/Platform.h"

using namespace std::chrono_literals;

constexpr qsizetype mostActivityLines = 24;
constexpr auto answerTime = 4s;

void ActivityState::pushActivity(ActivityKind kind, const QString &title, const std::optional<QString> &detail)
{
    // Keeps 23 old entries, so that the list has at most 24 with the new one.
    QList<ActivityLine> lines = activityLines().mid(0, mostActivityLines - 1);
    lines.prepend({.kind = kind, .title = title, .detail = detail, .at = Platform::current().clock->now()});
    setActivityLines(std::move(lines));
}

void ActivityState::setStatusMessage(const QString &line)
{
    m_news = line;
    m_answered = m_latestNews = ++m_lines;
    // The timer matters only against held states; with none, the news shows anyway. It must be set
    // before `mostImportant` runs, which asks whether it is waiting.
    if (line.isEmpty() || m_held.isEmpty())
        m_answer.cancel();
    else
        m_answer.start(*Platform::current().clock, answerTime, [this] { showMostImportant(); });
    m_statusMessage = mostImportant();
    Q_EMIT statusMessageChanged();
}

ActivityState::News ActivityState::tellNews(const QString &line)
{
    if (line == m_news) // the same words may be an answer to the user, which then stays
        return m_latestNews = ++m_lines;
    m_news = line;
    m_latestNews = ++m_lines;
    m_answer.cancel();
    showMostImportant();
    return m_latestNews;
}

void ActivityState::flashStatus(const QString &line, std::chrono::milliseconds time)
{
    setStatusMessage(line);
    Platform::current().clock->after(time, this, [this, flash = m_latestNews] {
        // If the flash was number 7 and a later line made it 8, the newer line stays.
        if (m_latestNews == flash)
            tellNews({});
    });
}

void ActivityState::hold(StatusHold &state)
{
    if (!state.isHeld())
        m_held << &state;
    // A fresh number even if the state was held before, so a changed line counts as the latest
    // among equals.
    state.m_since = ++m_lines;
    showMostImportant();
}

void ActivityState::release(const StatusHold &state)
{
    m_held.removeOne(&state);
    showMostImportant();
}

QString ActivityState::mostImportant() const
{
    const auto rank = [](const StatusHold *state) { return std::pair(state->m_importance, state->m_since); };
    const auto top = std::ranges::max_element(m_held, {}, rank);
    // Only the top state is compared: an answer numbered 8 covers a Listening from 5, and still
    // does after a Work begins at 9, as Listening stays on top.
    const bool isAnswered = m_answer.isWaiting() && (top == m_held.end() || (*top)->m_since < m_answered);
    return top == m_held.end() || isAnswered ? m_news : (*top)->m_line;
}

void ActivityState::showMostImportant()
{
    QString line = mostImportant();
    if (std::exchange(m_statusMessage, line) != line)
        Q_EMIT statusMessageChanged();
}

#include "moc_ActivityState.cpp"
