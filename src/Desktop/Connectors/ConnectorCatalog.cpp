/*
 * Gathers connectors from two sources: a fixed table, and the skill folders on disk. A folder
 * directly under one of the roots counts as a skill if it holds a SKILL.md, from which a line scan
 * takes a short description. Nothing is cached, so each call of installedSkills() reads the disk
 * again.
 */
#include "Desktop/Connectors/ConnectorCatalog.h"

#include "Platform/Expression.h"
#include "Platform/StableSort.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"
#include "Settings/CodingAgent.h"
#include "Settings/ToolSettings.h"

#include <QDir>

using namespace Qt::StringLiterals;
using ConnectorCatalog::Connector;

// Each entry with a switch takes its key from the setting itself, so the two can't drift apart;
// the native tools have none.
QList<Connector> ConnectorCatalog::builtIn()
{
    using namespace BrillhavenSettings;
    using enum Connector::Kind;
    return {
        {u"blender_mcp"_s, u"Blender MCP"_s,
         u"Control Blender via MCP (scene, objects, materials). Ideal when the companion sits over Blender."_s, Mcp,
         connectorBlenderMCP.key.toString(), u"Does nothing yet."_s},
        {u"desktop_harness"_s, u"Desktop harness CLI"_s,
         u"Optional multi-step desktop_task via desktop-harness (AX + mouse). Brillhaven's own desktop tools work without it."_s,
         Cli, desktopHarnessEnabled.key.toString(), u"Does nothing yet."_s},
        {u"browser_harness"_s, u"Browser control"_s, u"Chrome CDP via browser-harness (Guardrails)."_s, Cli,
         browserHarnessEnabled.key.toString(), u"Settings → Advanced → Guardrails → Browser control"_s},
        {u"notes_mail_cal"_s,
         u"Notes / Mail / Calendar"_s,
         u"Native productivity tools (always available)."_s,
         Native,
         std::nullopt,
         {}},
    };
}

static std::optional<QString> firstDescription(const QString &file)
{
    static const Expression lineBreak(uR"(\R)");
    static const Expression quotedEnds(uR"(\A[ "']+|[ "']+\z)");
    constexpr auto key = "description:"_L1;
    // A file that can't be read or decoded counts as empty, which ends in no description.
    const QString text = Text::fromUtf8(Files::read(file).value_or(QByteArray())).value_or(QString());
    for (const QString &piece : text.split(lineBreak)) {
        QString line = piece.trimmed();
        if (line.startsWith(key))
            return Text::first(line.remove(key).remove(quotedEnds), 140);
        // Headings and short lines such as "---" are passed over. The first line that is left
        // wins, even if a "description:" follows further down.
        if (!line.startsWith(u'#') && Text::isLongerThan(line, 12))
            return Text::first(line, 140);
    }
    return std::nullopt;
}

QList<Connector> ConnectorCatalog::installedSkills(const QString &home, const QString &resourceFolder)
{
    // The order matters: of two skills with the same folder name, the one under the earlier root
    // is kept. A root that doesn't exist adds nothing.
    QStringList roots{CodingAgents::folder(LiveAgentKind::Grok, home) + "/skills"_L1, home + "/.agents/skills"_L1,
                      CodingAgents::folder(LiveAgentKind::Codex, home) + "/skills"_L1};
    // An empty folder would turn into "/skills" at the top of the file system.
    if (!resourceFolder.isEmpty())
        roots << resourceFolder + "/skills"_L1;

    QList<Connector> skills;
    for (const QString &root : std::as_const(roots)) {
        for (const QFileInfo &folder : QDir(root).entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot)) {
            const QString name = folder.fileName();
            const QString file = folder.filePath() + "/SKILL.md"_L1;
            if (!QFileInfo::exists(file) || std::ranges::find(skills, name, &Connector::title) != skills.end())
                continue;
            skills << Connector{
                "skill."_L1 + name,     name,         firstDescription(file).value_or(u"Installed skill"_s),
                Connector::Kind::Skill, std::nullopt, folder.filePath()};
        }
    }
    // Case is folded for sorting, but not in the check for duplicates above: "PDF" and "pdf" are
    // both listed, side by side, in the order of their roots.
    stableSort(skills, [](const Connector &skill) {
        return skill.title.normalized(QString::NormalizationForm_D).toCaseFolded();
    });
    return skills;
}
