/*
 * Declares a plain row for one e-mail rule and the page that lists, adds, switches and deletes
 * such rules. The rows are snapshots made from the service's rules, and a call that changes a rule
 * names it by the `id` of its row. A new rule that is turned down shows in `refusal`, while a
 * stored one is announced by `ruleAdded`.
 */
#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

#include <QStringList>

class EmailAutomationService;

struct EmailRuleRow
{
    Q_GADGET
    FIELD(QString, id)
    FIELD(QString, name)
    FIELD(QString, detail)
    FIELD(bool, isEnabled)
};

/// The e-mail rules, and the companion's portrait in the island.
class ModulesPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(bool, areAutomationsOn)
    SHOWN_CONSTANT(QList<SettingsChoice>, actions)
    SHOWN(QString, refusal) ///< why the new rule can't be added
    SHOWN(QString, rulesTitle)
    SHOWN(QList<EmailRuleRow>, rules)
    SHOWN(QStringList, runLines)
    SHOWN(QString, scanNote)
    SHOWN(bool, showsPortrait)

public:
    explicit ModulesPage(AppState &app);

    Q_INVOKABLE void switchAutomations(bool isOn);
    // `action` is the raw value of an `EmailAutomationActionKind`, as in the ids of `actions`.
    Q_INVOKABLE void addRule(const QString &name, const QString &sender, const QString &subject, const QString &action,
                             const QString &instructions);
    Q_INVOKABLE void toggleRule(const QString &id);
    Q_INVOKABLE void deleteRule(const QString &id);
    Q_INVOKABLE void scanNow();
    Q_INVOKABLE void switchPortrait(bool isOn);

Q_SIGNALS:
    // Sent once the rule has been saved, not when it is accepted for saving.
    void ruleAdded();

private:
    EmailAutomationService &m_service;
    QString m_refusal;
    QString m_scanNote;
};
