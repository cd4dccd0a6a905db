/*
 * Lists the built-in connectors, the tools of three of them and the installed skills, and stores
 * what is switched on. Connector and tool lines are built from the settings at each read, while
 * the skills come from a background search whose result is kept. The constructor starts the first
 * search and a refresh starts another, which takes the place of one still running. A switch with
 * an unknown id or name changes nothing.
 */
#include "App/Settings/Advanced/ConnectorsPage.h"

#include "Browser/Harness/BrowserHarnessPolicy.h"
#include "Browser/Harness/BrowserHarnessService.h"
#include "Desktop/Connectors/ConnectorToolPolicy.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenResourceBundle.h"
#include "Settings/ToolSettings.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using ConnectorCatalog::Connector;

// Caps the list of skills; the footer counts the rest.
static constexpr qsizetype mostListedSkills = 24;
static constexpr auto browserControl = "browser_harness"_L1;

static QString switchedLine(const QString &name, bool isOn)
{
    return name + (isOn ? u" · on"_s : u" · off"_s);
}

// For the other connectors, both a missing key and a key with nothing stored count as off.
static bool isSwitchedOn(const Connector &connector)
{
    // Browser control does nothing until its terms are accepted.
    return connector.id == browserControl ? BrowserHarnessService::isUnlocked()
                                          : connector.enabledKey && TruthSetting{*connector.enabledKey, false}();
}

static QList<ConnectorLine> toolLines(const QString &connectorId)
{
    if (!ConnectorToolPolicy::isConnectorOn(connectorId))
        return {};
    QList<ConnectorLine> lines;
    for (const ConnectorToolPolicy::Tool &tool : ConnectorToolPolicy::tools(connectorId)) {
        // One test sets both the badge and the flag, so the two can't disagree.
        const bool asksFirst = tool.safety == ConnectorToolPolicy::Tool::Safety::Unsafe;
        lines << ConnectorLine{.id = tool.name,
                               .title = tool.name,
                               .detail = tool.detail,
                               .badge = asksFirst ? u"asks first"_s : u"safe"_s,
                               .asksFirst = asksFirst,
                               .hasSwitch = true,
                               .isOn = ConnectorToolPolicy::isEnabled(tool)};
    }
    return lines;
}

ConnectorsPage::ConnectorsPage(AppState &app) : SettingsPage(app)
{
    findSkills([this] { Q_EMIT changed(); });
}

QList<ConnectorLine> ConnectorsPage::connectors() const
{
    QList<ConnectorLine> lines;
    for (const Connector &connector : ConnectorCatalog::builtIn()) {
        // A connector with a key gets a switch. One without a key can't be switched, and its badge
        // names its kind instead.
        const auto &key = connector.enabledKey;
        lines << ConnectorLine{.id = connector.id,
                               .title = connector.title,
                               .detail = connector.detail,
                               .hint = connector.setupHint,
                               .badge = key ? QString() : Cases::rawValue(connector.kind),
                               .hasSwitch = key.has_value(),
                               .isOn = isSwitchedOn(connector)};
    }
    return lines;
}

QList<ConnectorLine> ConnectorsPage::blenderTools() const
{
    return toolLines(u"blender_mcp"_s);
}

QList<ConnectorLine> ConnectorsPage::desktopTools() const
{
    return toolLines(u"desktop_harness"_s);
}

QList<ConnectorLine> ConnectorsPage::browserTools() const
{
    return toolLines(u"browser_harness"_s);
}

QString ConnectorsPage::blenderCmd() const
{
    return connectorBlenderMCPCommand();
}

QString ConnectorsPage::githubLogin() const
{
    return BrillhavenSettings::githubLogin();
}

QList<ConnectorLine> ConnectorsPage::skills() const
{
    QList<ConnectorLine> lines;
    // mid() also copes with a shorter list, and until the first search has ended there is an empty
    // one, so no lines are shown.
    for (const Connector &skill : m_skills.value_or(QList<Connector>()).mid(0, mostListedSkills))
        lines << ConnectorLine{.id = skill.id, .title = skill.title, .detail = skill.detail};
    return lines;
}

QString ConnectorsPage::skillsFooter() const
{
    // No value means that the first search hasn't ended. The footer then stays empty rather than
    // claim that there are no skills.
    if (m_skills && m_skills->isEmpty())
        return u"No skills found yet."_s;
    // With 30 skills, 30 - 24 leaves 6 and the footer says "+6 more"; with 10 the result is -14
    // and nothing is said.
    const qsizetype unlisted = m_skills ? m_skills->size() - mostListedSkills : 0;
    return unlisted > 0 ? u"+%1 more"_s.arg(unlisted) : QString();
}

void ConnectorsPage::switchConnector(const QString &id, bool isOn)
{
    const QList<Connector> all = ConnectorCatalog::builtIn();
    const auto connector = std::ranges::find(all, id, &Connector::id);
    if (connector == all.end() || !connector->enabledKey)
        return;
    // Returns before the setting is written, so the connector stays off and the user reads what to
    // do. Switching off isn't held up by the terms.
    if (isOn && id == browserControl && browserHarnessTermsVersion() != BrowserHarnessPolicy::termsVersion)
        return report(u"Accept its terms first: "_s + connector->setupHint);
    // The setting is put together from the connector's own key; its default plays no part in a
    // write.
    TruthSetting{*connector->enabledKey, false}.set(isOn);
    report(switchedLine(connector->title, isOn));
}

void ConnectorsPage::switchTool(const QString &name, bool isOn)
{
    if (const auto tool = ConnectorToolPolicy::tool(name)) {
        ConnectorToolPolicy::setEnabled(*tool, isOn);
        report(switchedLine(name, isOn));
    }
}

void ConnectorsPage::editBlenderCmd(const QString &text)
{
    connectorBlenderMCPCommand.set(text);
    Q_EMIT changed();
}

void ConnectorsPage::editGithubLogin(const QString &text)
{
    // Blanks around a pasted login are cut off here, whereas the Blender command is handed on as
    // typed.
    BrillhavenSettings::githubLogin.set(text.trimmed());
    Q_EMIT changed();
}

void ConnectorsPage::refreshSkills()
{
    // findSkills() sets m_skills right before it calls this, so there is a value to dereference.
    findSkills([this] { report(u"Skills · %1"_s.arg(m_skills->size())); });
}

void ConnectorsPage::findSkills(std::function<void()> then)
{
    // The folder and the bundle are copied here, before the search starts, so that it needs
    // neither the page nor the platform object while it runs.
    const auto search = [home = Platform::current().folders.home, bundle = Platform::current().bundle] {
        return ConnectorCatalog::installedSkills(
            home, BrillhavenResourceBundle::locate(bundle).value_or(Bundle()).resourceFolder);
    };
    Background::run(this, search,
                    [this, then = std::move(then), stop = m_search.renew()](const QList<Connector> &found) {
                        // A search that a later one has replaced leaves without touching m_skills,
                        // so a slow old result can't overwrite a newer one. Its callback isn't
                        // called either, and a refresh that was overtaken reports nothing.
                        if (stop.stop_requested())
                            return;
                        m_skills = found;
                        then();
                    });
}

#include "moc_ConnectorsPage.cpp"
