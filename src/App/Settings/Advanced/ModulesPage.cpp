/*
 * Backs the settings page for e-mail automation rules and the companion's portrait. The getters
 * read the shared `EmailAutomationService` and the settings when called, so the page keeps nothing
 * but its last refusal and its last scan note. The constructor follows `reloaded` before it asks
 * for a reload from disk, so a signal sent during that reload is not missed. Adding a rule and
 * scanning finish later, as coroutines: the first carries on without the page, the second does
 * not.
 */
#include "App/Settings/Advanced/ModulesPage.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Companion/CompanionState.h"
#include "Automations/EmailAutomationMatcher.h"
#include "Automations/EmailAutomationService.h"
#include "Platform/Platform.h"
#include "Settings/ChannelSettings.h"
#include "Settings/CompanionSettings.h"

using namespace Qt::StringLiterals;

ModulesPage::ModulesPage(AppState &app) : SettingsPage(app), m_service(EmailAutomationService::shared())
{
    follow(&m_service, &EmailAutomationService::reloaded);
    follow(app.companion(), &CompanionState::showCompanionPortraitChanged);
    m_service.reloadFromDisk();
}

bool ModulesPage::areAutomationsOn() const
{
    return BrillhavenSettings::emailAutomationsEnabled();
}

QList<SettingsChoice> ModulesPage::actions() const
{
    QList<SettingsChoice> choices;
    for (const auto action : Cases::all<EmailAutomationActionKind>())
        choices << SettingsChoice{Cases::rawValue(action), Cases::label(action)};
    return choices;
}

QString ModulesPage::refusal() const
{
    return m_refusal;
}

QString ModulesPage::rulesTitle() const
{
    // With three rules this reads "Rules (3)"; with none it is empty.
    return m_service.rules().isEmpty() ? QString() : u"Rules (%1)"_s.arg(m_service.rules().size());
}

QList<EmailRuleRow> ModulesPage::rules() const
{
    // An empty filter is shown as `*`. A rule with the sender filter "boss" and no subject filter
    // reads "<action> · boss / *".
    const auto orAll = [](const QString &filter) { return filter.isEmpty() ? u"*"_s : filter; };
    QList<EmailRuleRow> rows;
    for (const EmailAutomationRule &rule : m_service.rules()) {
        const QString detail =
            u"%1 · %2 / %3"_s.arg(Cases::label(rule.action), orAll(rule.senderContains), orAll(rule.subjectContains));
        rows << EmailRuleRow{rule.id, rule.name, detail, rule.enabled};
    }
    return rows;
}

QStringList ModulesPage::runLines() const
{
    QStringList lines;
    // `mid` stops at the end of the list, so fewer than four runs need no check.
    for (const EmailAutomationRun &run : m_service.recentRuns().mid(0, 4))
        lines << run.islandLine();
    return lines;
}

QString ModulesPage::scanNote() const
{
    return m_scanNote;
}

bool ModulesPage::showsPortrait() const
{
    return BrillhavenSettings::showCompanionPortrait();
}

void ModulesPage::switchAutomations(bool isOn)
{
    m_service.setEnabled(isOn);
    report(isOn ? u"Email automations on"_s : u"Email automations off"_s);
}

void ModulesPage::addRule(const QString &name, const QString &sender, const QString &subject, const QString &action,
                          const QString &instructions)
{
    // A name of nothing but spaces becomes "Email watch", and an action id that can't be parsed
    // becomes `Summarize`.
    const EmailAutomationRule rule{
        .id = EmailAutomationRule::newId(),
        .name = name.trimmed().isEmpty() ? u"Email watch"_s : name,
        .senderContains = EmailAutomationMatcher::normalizedSenderFilter(sender),
        .subjectContains = subject,
        .action = Cases::fromRawValue<EmailAutomationActionKind>(action).value_or(EmailAutomationActionKind::Summarize),
        .instructions = instructions,
        .createdAt = Platform::current().clock->now()};
    // An empty string means that the rule was accepted, so this also clears the refusal of an
    // earlier attempt.
    m_refusal = EmailAutomationMatcher::rejectionForSave(rule).value_or(QString());
    Q_EMIT changed();
    if (!m_refusal.isEmpty())
        return;
    // The page may be gone when the rule has been saved.
    ActivityState *activity = m_app.activity();
    // The context is `activity`, so the status message appears even after the page has closed; the
    // `QPointer` guards the one step that needs the page. The name is copied because `rule` ends
    // with this call.
    QCoro::connect(m_service.upsert(rule), activity, [activity, page = QPointer(this), name = rule.name](bool isSaved) {
        // A saved rule also turns the automations on.
        if (isSaved)
            EmailAutomationService::shared().setEnabled(true);
        if (isSaved && page)
            Q_EMIT page->ruleAdded();
        activity->setStatusMessage(isSaved ? u"Email rule saved · "_s.append(name) : u"Couldn't save the email rule"_s);
    });
}

void ModulesPage::toggleRule(const QString &id)
{
    m_service.toggleRule(id);
}

void ModulesPage::deleteRule(const QString &id)
{
    m_service.deleteRule(id);
}

void ModulesPage::scanNow()
{
    // The lambda writes to the page, so the page is its context: if the page goes first, the
    // result is dropped.
    QCoro::connect(m_service.poll(u"manual"_s), this, [this](const QString &note) {
        m_scanNote = note;
        report(note);
    });
}

void ModulesPage::switchPortrait(bool isOn)
{
    m_app.companion()->applyShowCompanionPortrait(isOn);
}

#include "moc_ModulesPage.cpp"
