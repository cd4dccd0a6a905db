/*
 * Implements the host's load and hardware queries for Linux; it adds no fields, so each reading
 * stands alone.
 */
#pragma once

#include "Platform/Facilities/HostLoad.h"

class LinuxHostLoad : public HostLoad
{
public:
    std::optional<ProcessorTicks> processorTicks() const override;
    std::optional<Memory> memory() const override;
    std::optional<Volume> volume(const QString &path) const override;
    Hardware hardware() const override;
    QString systemName() const override { return QStringLiteral("Linux"); }
};
