#pragma once

#include "Platform/DelayedWork.h"
#include "Platform/Force.h"
#include "Sessions/Briefs/IslandHotBrief.h"

#include <QObject>
#include <QUuid>

class AppState;

/// Keeps the brief of the live sessions that a turn begins with. Building one reads no file: the descriptions of the
/// projects are looked up in the background, and the brief is built again when they bring news.
class IslandHotBriefCache : public QObject
{
    Q_OBJECT

public:
    IslandHotBriefCache(AppState &app, QObject *parent) : QObject(parent), m_app(app) {}

    void start();
    void stop();

    const std::optional<IslandHotBrief> &brief() const { return m_brief; }
    Q_SIGNAL void briefChanged();

    void markDirty() { m_isDirty = true; }
    void sessionsChanged();
    /// Also takes `activeProjectHint` from the user's newest line.
    void chatChanged();

    IslandHotBrief refresh(QStringView reason, Force force);
    /// The brief at hand if nothing has changed and it is younger than `maxAge`, else a new one.
    IslandHotBrief refreshIfStale(std::chrono::seconds maxAge, QStringView reason);

    /// The project that the chat is about.
    std::optional<QString> activeProjectHint;

private:
    IslandHotBrief rebuild(QStringView reason);
    void scheduleTick();
    void lookUpProjects();

    AppState &m_app;
    std::optional<IslandHotBrief> m_brief;
    bool m_isDirty = true;
    std::pair<QUuid, QString> m_question; ///< the user's line that `activeProjectHint` is from
    bool m_isLookingUp = false;
    bool m_wantsAnotherLookUp = false;
    DelayedWork m_timer;
};
