#pragma once

#include "Island/Orb/ThinkingOrbState.h"

#include <QColor>
#include <QtQml/qqmlregistration.h>

class AppState;

/// The activity that orb, glow and talk buttons show.
class IslandActivity : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool voiceActivityActive READ voiceActivityActive NOTIFY changed)
    Q_PROPERTY(bool voiceInputActive READ voiceInputActive NOTIFY changed)
    Q_PROPERTY(bool talkShowsStop READ talkShowsStop NOTIFY changed)
    Q_PROPERTY(QString talkLabel READ talkLabel NOTIFY changed)
    Q_PROPERTY(QString talkHelp READ talkHelp NOTIFY changed)
    Q_PROPERTY(ThinkingOrbStates::ThinkingOrbState activeThinkingOrb READ activeThinkingOrb NOTIFY changed)
    Q_PROPERTY(QString orbLabel READ orbLabel NOTIFY changed)
    Q_PROPERTY(QString orbHelp READ orbHelp NOTIFY changed)
    Q_PROPERTY(QColor statusAccent READ statusAccent NOTIFY changed)
    Q_PROPERTY(QColor brainAccent READ brainAccent NOTIFY brainAccentChanged)
    Q_PROPERTY(QString waitingLabel READ waitingLabel NOTIFY changed)
    Q_PROPERTY(QColor stripColor READ stripColor NOTIFY changed)

public:
    IslandActivity();

    bool voiceActivityActive() const;
    bool voiceInputActive() const;
    bool talkShowsStop() const;
    QString talkLabel() const;
    QString talkHelp() const;
    ThinkingOrbState activeThinkingOrb() const;
    QString orbLabel() const { return ThinkingOrbStates::label(activeThinkingOrb()); }
    QString orbHelp() const;
    QColor statusAccent() const;
    /// Whether the brain answers. Nobody is warned of one that was not asked yet.
    QColor brainAccent() const;
    /// Empty if nobody waits for the user.
    QString waitingLabel() const;
    /// All that a collapsed island tells where it is only a strip: who waits for the user, or whether there is work.
    QColor stripColor() const;

Q_SIGNALS:
    void changed();
    void brainAccentChanged(); ///< apart, as each look at the brain's health tells it, and `changed` redraws the island

private:
    const AppState &m_app;
};
