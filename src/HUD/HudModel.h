#pragma once

#include "App/Companion/Hud/CompanionHudController.h"
#include "Companion/HudMessageRow.h"
#include "Platform/DelayedWork.h"
#include "Notch/RecordsForQml.h"

#include <QColor>

RECORD_FOR_QML(HudMessageRow, hudMessageRow)

/// What the companion's head and bubble show of the application's state.
class HudModel : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QColor statusColor READ statusColor NOTIFY talkChanged)
    Q_PROPERTY(QString brainLabel READ brainLabel NOTIFY brainChanged)
    Q_PROPERTY(QString brainHelp READ brainHelp NOTIFY brainChanged)
    Q_PROPERTY(KeyedListModel *rows READ rows CONSTANT)
    // `chipLabel` and `chipHelp` are empty while no window lies beneath the head.
    Q_PROPERTY(QString chipLabel READ chipLabel NOTIFY underlayChanged)
    Q_PROPERTY(QString chipHelp READ chipHelp NOTIFY underlayChanged)
    Q_PROPERTY(bool isLinked READ isLinked NOTIFY underlayChanged)

public:
    HudModel();

    QColor statusColor() const;
    QString brainLabel() const;
    static QString brainHelp();
    KeyedListModel *rows() { return &m_rows; }
    QString chipLabel() const;
    QString chipHelp() const;
    bool isLinked() const;

    Q_INVOKABLE void refreshContext() { m_hud.refreshUnderlayContext(); }

Q_SIGNALS:
    void talkChanged();
    void brainChanged();
    void underlayChanged();
    /// There is something new at the end of the rows.
    void endWanted();

private:
    void listRows();
    void followChat();

    AppState &m_app;
    CompanionHudController &m_hud;
    KeyedListModel m_rows{this};
    HudAnswerTexts m_texts;
    DelayedWork m_rest;
    bool m_hasNews = false;
};
