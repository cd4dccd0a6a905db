/*
 * Backs the strips with one model of rows and a few texts that are computed on reading and not
 * stored. The texts share the signal timesChanged, so one emission refreshes the confirmation and
 * the timer together.
 */
#pragma once

#include "App/Lists/KeyedListModel.h"

#include <QtQml/qqmlregistration.h>

class AppState;

/// The texts of the strips above the island's body.
class StatusStripsModel : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(KeyedListModel *healthRows READ healthRows CONSTANT)
    Q_PROPERTY(QString confirmFootnote READ confirmFootnote NOTIFY timesChanged)
    // The timer's properties are empty while no timer runs.
    Q_PROPERTY(QString timerID READ timerID NOTIFY timesChanged)
    Q_PROPERTY(QString timerLine READ timerLine NOTIFY timesChanged)
    Q_PROPERTY(QString timerCountdown READ timerCountdown NOTIFY timesChanged)

public:
    StatusStripsModel();

    KeyedListModel *healthRows() { return &m_healthRows; }
    QString confirmFootnote() const;
    // These are static because they need only the shared store and the clock, not m_app.
    static QString timerID();
    static QString timerLine();
    static QString timerCountdown();

    // The texts depend on the clock, which sends no signal, so QML has to call this to bring them
    // up to date.
    Q_INVOKABLE void readClock() { Q_EMIT timesChanged(); }
    Q_INVOKABLE static void cancelTimer(const QString &id);
    Q_INVOKABLE static void copy(const QString &text);

Q_SIGNALS:
    void timesChanged();

private:
    void listHealthRows();

    const AppState &m_app;
    KeyedListModel m_healthRows{this};
};
