#pragma once

#include <QPointer>
#include <QString>

class ActivityState;

/// A state that the status line shows, such as "Listening…", for as long as it lasts. Of all that are held, the line shows
/// the most important, and of equals the latest.
class StatusHold
{
public:
    /// The most important last.
    enum class Importance { Trouble, Work, Listening, Question };

    explicit StatusHold(ActivityState &activity);
    ~StatusHold();
    StatusHold(const StatusHold &) = delete;
    StatusHold &operator=(const StatusHold &) = delete;

    void show(Importance importance, const QString &line);
    void end();
    /// Ends it, and leaves its line as the latest news.
    void settle();
    bool isHeld() const { return m_since != 0; }

private:
    friend ActivityState;

    QPointer<ActivityState> m_activity;
    Importance m_importance = Importance::Work;
    QString m_line;
    int m_since = 0; ///< in the order of all lines; 0 while nothing is held
};
