#pragma once

#include "Platform/Cases.h"

/// What can extend the assistant beyond its own tools.
namespace ConnectorCatalog {

struct Connector
{
    enum class Kind { Mcp, Native, Cli, Skill };

    QString id;
    QString title;
    QString detail;
    Kind kind = Kind::Skill;
    std::optional<QString> enabledKey; ///< of the setting that switches it
    QString setupHint; ///< for a skill, its folder

    bool operator==(const Connector &) const = default;
};
CASES(Connector::Kind, {Mcp, u"mcp"}, {Native, u"native"}, {Cli, u"cli"}, {Skill, u"skill"})

QList<Connector> builtIn();
/// Sorted by title. Reads the disk: not for the main thread.
QList<Connector> installedSkills(const QString &home, const QString &resourceFolder);

} // namespace ConnectorCatalog
