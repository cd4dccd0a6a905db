#pragma once

#include "App/Settings/SettingsPage.h"
#include "Desktop/Connectors/ConnectorCatalog.h"
#include "Platform/Field.h"
#include "Platform/StopScope.h"

/// A connector, one of its tools, or a skill.
struct ConnectorLine
{
    Q_GADGET
    FIELD(QString, id)
    FIELD(QString, title)
    FIELD(QString, detail)
    FIELD(QString, hint)
    FIELD(QString, badge)
    FIELD(bool, asksFirst)
    FIELD(bool, hasSwitch)
    FIELD(bool, isOn)
};

/// Which optional tools the assistant may use.
class ConnectorsPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QList<ConnectorLine>, connectors)
    // Each is empty while its connector is off.
    SHOWN(QList<ConnectorLine>, blenderTools)
    SHOWN(QList<ConnectorLine>, desktopTools)
    SHOWN(QList<ConnectorLine>, browserTools)
    SHOWN(QString, blenderCmd)
    SHOWN(QString, githubLogin)
    SHOWN(QList<ConnectorLine>, skills)
    /// Says that no skills were found, or how many more there are than listed.
    SHOWN(QString, skillsFooter)

public:
    explicit ConnectorsPage(AppState &app);

    Q_INVOKABLE void switchConnector(const QString &id, bool isOn);
    Q_INVOKABLE void switchTool(const QString &name, bool isOn);
    Q_INVOKABLE void editBlenderCmd(const QString &text);
    Q_INVOKABLE void editGithubLogin(const QString &text);
    Q_INVOKABLE void refreshSkills();

private:
    void findSkills(std::function<void()> then);

    std::optional<QList<ConnectorCatalog::Connector>> m_skills; ///< none until the first search has ended
    StopScope m_search;
};
