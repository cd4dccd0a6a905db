#pragma once

#include "Platform/Facilities/Permissions.h"

#include <QList>

/// A system that asks its user, who has allowed all that is not `missing`.
class FakePermissions : public Permissions
{
public:
    QList<Permission> missing;
    QList<Permission> undecided; ///< those of `missing` that nobody has asked for yet
    QList<Permission> requested;
    std::function<void()> answered; ///< of the last request, while its question is open

    bool isGranted(Permission permission) const override { return !missing.contains(permission); }
    bool isUndecided(Permission permission) const override { return undecided.contains(permission); }
    void request(Permission permission, std::function<void()> whenAnswered = {}) override
    {
        requested << permission;
        answered = std::move(whenAnswered);
    }
};
