#pragma once

#include "Platform/Facilities/Microphone.h"
#include "Platform/Facilities/Permissions.h"

/// This desktop asks for nothing: a permission is missing only with its device.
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
