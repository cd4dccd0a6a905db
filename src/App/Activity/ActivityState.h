#pragma once

#include "App/Activity/ActivityLine.h"
#include "Platform/DelayedWork.h"
#include "Platform/Published.h"

class StatusHold;

/// The status line, and the list of what has happened lately.
///
/// The line shows the most important state that is held (`StatusHold`), or else the latest news. An answer to what the
/// user has just done comes at once, and stands above all states for a moment.
class ActivityState : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QString statusMessage READ statusMessage NOTIFY statusMessageChanged)
    PUBLISHED(QList<ActivityLine>, activityLines, setActivityLines) ///< the newest first

public:
    /// The number of a line: two lines with the same words differ in it.
    using News = int;

    const QString &statusMessage() const { return m_statusMessage; }
    /// Also if an answer to the user repeats the line: the pages of the settings read their values again.
    Q_SIGNAL void statusMessageChanged();

    /// The answer to what the user has just done.
    void setStatusMessage(const QString &line);
    /// For what happens by itself, such as the end of a turn.
    News tellNews(const QString &line);
    /// The latest line that was answered or told.
    News latestNews() const { return m_latestNews; }
    /// An answer to what the user has just done, which is gone after `time`.
    void flashStatus(const QString &line, std::chrono::milliseconds time);

    void pushActivity(ActivityKind kind, const QString &title, const std::optional<QString> &detail = {});

private:
    friend StatusHold;
    void hold(StatusHold &state);
    void release(const StatusHold &state);
    QString mostImportant() const;
    void showMostImportant();

    QString m_statusMessage = QStringLiteral("Starting…");
    QString m_news = m_statusMessage;
    News m_latestNews = 0;
    int m_lines = 0; ///< how many were said so far
    QList<const StatusHold *> m_held;
    News m_answered = 0; ///< the latest answer to the user
    DelayedWork m_answer; ///< runs while that answer stands above the states that began before it
};
