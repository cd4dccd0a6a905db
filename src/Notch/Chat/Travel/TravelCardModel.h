#pragma once

#include "Errands/Travel/TravelBrief.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The trip as its card shows it. Days are texts such as "2026-05-01", since the time zone would move a QML date.
class TravelCardModel : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString origin READ origin NOTIFY changed)
    Q_PROPERTY(QString destination READ destination NOTIFY changed)
    Q_PROPERTY(bool isOriginResolved READ isOriginResolved NOTIFY changed)
    Q_PROPERTY(bool isDestinationResolved READ isDestinationResolved NOTIFY changed)
    Q_PROPERTY(QString departText READ departText NOTIFY changed)
    Q_PROPERTY(QString returnText READ returnText NOTIFY changed)
    Q_PROPERTY(QString depart READ depart NOTIFY changed)
    Q_PROPERTY(QString returnDay READ returnDay NOTIFY changed)
    /// Where the pickers open while no day is chosen.
    Q_PROPERTY(QString likelyDepart READ likelyDepart NOTIFY changed)
    Q_PROPERTY(QString likelyReturn READ likelyReturn NOTIFY changed)
    /// The first days that can be chosen.
    Q_PROPERTY(QString earliestDepart READ earliestDepart NOTIFY changed)
    Q_PROPERTY(QString earliestReturn READ earliestReturn NOTIFY changed)
    Q_PROPERTY(bool showsReturn READ showsReturn NOTIFY changed)
    /// The ids of the prompt's actions that are chosen now.
    Q_PROPERTY(QStringList chosen READ chosen NOTIFY changed)

public:
    TravelCardModel();

    QString origin() const { return m_brief.origin.display(); }
    QString destination() const { return m_brief.destination.display(); }
    bool isOriginResolved() const { return m_brief.origin.isResolved(); }
    bool isDestinationResolved() const { return m_brief.destination.isResolved(); }
    QString departText() const;
    QString returnText() const;
    QString depart() const { return m_brief.depart.toString(Qt::ISODate); }
    QString returnDay() const { return m_brief.returnDate.toString(Qt::ISODate); }
    static QString likelyDepart();
    QString likelyReturn() const;
    static QString earliestDepart();
    QString earliestReturn() const;
    bool showsReturn() const { return m_brief.trip != TravelBrief::Trip::OneWay; }
    QStringList chosen() const;

    Q_INVOKABLE static void commitOrigin(const QString &text);
    Q_INVOKABLE static void commitDestination(const QString &text);
    Q_INVOKABLE static void applyDepartDate(const QString &day);
    Q_INVOKABLE static void applyReturnDate(const QString &day);
    Q_INVOKABLE static void dismiss();

    Q_SIGNAL void changed();

private:
    TravelBrief m_brief;
};
