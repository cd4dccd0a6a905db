#pragma once

#include "Platform/Applications.h"

#include <QMap>
#include <QStringList>

class FakeApplications : public Applications
{
public:
    QList<RunningApplication> applications;
    QMap<QString, QString> places; ///< of the installed ones, by bundle identifier
    bool isInFront = false;
    QStringList launched;
    QList<int> activated;

    QList<RunningApplication> running() const override { return applications; }
    QString installed(const QString &identifier) const override { return places.value(identifier); }
    bool isActive() const override { return isInFront; }
    bool launch(const QString &identifier) override
    {
        launched << identifier;
        return places.contains(identifier);
    }
    bool activate(int pid) override
    {
        activated << pid;
        return true;
    }
};
