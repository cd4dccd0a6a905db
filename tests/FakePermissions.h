#pragma once

#include "Platform/Permissions.h"

#include <QList>

/// A system that asks its user, who has allowed all that is not `missing`.
class FakePermissions : public Permissions
{
public:
    QList<Permission> missing;
    QList<Permission> requested;

    bool isGranted(Permission permission) const override { return !missing.contains(permission); }
    void request(Permission permission) override { requested << permission; }
    bool canGoStale() const override { return true; }
};
