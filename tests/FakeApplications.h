#pragma once

#include "Platform/Facilities/Applications.h"

#include <QMap>
#include <QStringList>

class FakeApplications : public Applications
{
public:
    QList<RunningApplication> applications;
    QList<RunningApplication> owners; ///< of windows
    QMap<QString, QString> places; ///< of the installed ones, by bundle identifier
    QMap<QString, QString> identifiers; ///< of the installed ones, by lower-case name
    std::optional<RunningApplication> front;
    bool isInFront = false;
    QStringList launched;
    QList<int> activated;

    QList<RunningApplication> running() const override { return applications; }
    QList<RunningApplication> withWindows() const override { return owners; }
    std::optional<RunningApplication> frontmost() const override { return front; }
    QString identifierNamed(const QString &name) const override { return identifiers.value(name.toLower()); }
    QStringList installedNames() const override { return identifiers.keys(); }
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
