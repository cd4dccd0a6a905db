#pragma once

#include "Platform/Facilities/Microphone.h"
#include "Platform/Facilities/Permissions.h"

/// This desktop needs no permissions: one is missing only if its device is.
class DevicePermissions : public Permissions
{
public:
    explicit DevicePermissions(const Microphone &microphone) : m_microphone(microphone) {}

    bool isGranted(Permission permission) const override
    {
        return permission != Permission::Microphone || !m_microphone.isKnownToBeAbsent();
    }

private:
    const Microphone &m_microphone;
};
