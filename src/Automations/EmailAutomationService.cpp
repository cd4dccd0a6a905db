/*
 * Polls the inbox while the setting is on and fires at most one rule for each new mail. A tick
 * restarts the timer and starts a poll, which lets one pass at a time load rules and seen ids,
 * scan the inbox and sort mail into old, due and put off. Store work runs in the background, so at
 * a co_await members may change or the object may end, which the stop token tells. Dealt-with mail
 * is remembered on disk, or in memory while it waits for an answer or after a failed write. A
 * change to the store ends with a reload of the public lists.
 */
#include "Automations/EmailAutomationService.h"

#include "Automations/EmailAutomationActions.h"
#include "Automations/EmailAutomationMatcher.h"
#include "Automations/EmailHandoffPolicy.h"
#include "Desktop/Organizer/MailActions.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Storage/StorageNews.h"
#include "Settings/ChannelSettings.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using BrillhavenSettings::emailAutomationsEnabled;
using Store = EmailAutomationStore;

constexpr auto pollInterval = 45s;
constexpr int scannedMessages = 12;
constexpr int mostNewMessages = 100; ///< those of a weekend may come all at once
constexpr int answersInOnePass = 2; ///< of the brain, which the user may need meanwhile

// The job gets its own store and needs nothing from the service. std::invoke lets `work` be a
// lambda or a member such as &Store::loadRules.
template<typename Work>
static auto withStore(Work work)
{
    return Background::ResultOf([work, store = Store()] { return std::invoke(work, store); });
}

static QDateTime now()
{
    return Platform::current().clock->now();
}

/// When the last of these mails came: all mail behind them is older. A date may be wrong, and one in the future must
/// not make all new mail old.
static QDateTime lastArrivalBehind(const QList<EmailMessageSnapshot> &newest)
{
    // The list is newest first, so the search starts at its oldest mail. If that one is dated
    // tomorrow and the next 9:00 today, the answer is 9:00. Without a usable date it is invalid,
    // and then no mail counts as old by date.
    const auto last = std::find_if(newest.crbegin(), newest.crend(), [](const EmailMessageSnapshot &each) {
        return each.dateReceived.isValid() && each.dateReceived <= now();
    });
    return last == newest.crend() ? QDateTime() : last->dateReceived;
}

/// The mails that still waited for the user's answer when the program ended, each with its rule.
static QHash<QString, QString> unansweredIn(const Store &store)
{
    const QStringList seen = store.loadSeen();
    QHash<QString, QString> unanswered;
    // Only handoffs can wait, since fire() keeps their ids out of the stored seen list. Runs come
    // newest first, so if a mail has several, the rule of its oldest kept run wins.
    for (const EmailAutomationRun &run : store.loadRuns()) {
        if (run.action == EmailAutomationActionKind::HandoffAgent && !seen.contains(run.messageId))
            unanswered[run.messageId] = run.ruleId;
    }
    return unanswered;
}

EmailAutomationService &EmailAutomationService::shared()
{
    return Platform::current().shared<EmailAutomationService>();
}

QCoro::Task<> EmailAutomationService::reloadFromDisk()
{
    const std::stop_token life = m_life.token();
    // Reloads can overlap. Each takes a number, and one that finds a higher number afterwards
    // drops its lists, so an earlier read can't replace a later one.
    const int reload = ++m_reloads;
    const auto lists =
        co_await withStore([](const Store &store) { return std::pair(store.loadRules(), store.loadRuns()); });
    if (life.stop_requested() || reload != m_reloads)
        co_return;
    std::tie(m_rules, m_recentRuns) = lists;
    Q_EMIT reloaded();
}

QCoro::Task<bool> EmailAutomationService::changeStore(std::function<bool(const Store &)> change)
{
    const std::stop_token life = m_life.token();
    const bool isWritten = co_await withStore(change);
    // Also after a refused write, so that whoever listens to reloaded() goes back to what is
    // stored.
    if (!life.stop_requested())
        co_await reloadFromDisk();
    co_return isWritten;
}

QCoro::Task<bool> EmailAutomationService::upsert(EmailAutomationRule rule)
{
    const std::stop_token life = m_life.token();
    const auto rules = co_await withStore(&Store::loadRules);
    // A known id means an edit, which needs no extra pass. For a new rule the poll comes before
    // the write, so it still runs with the old rules.
    const bool isNew = std::ranges::find(rules, rule.id, &EmailAutomationRule::id) == rules.end();
    if (!life.stop_requested() && isNew)
        co_await poll(u"rule"_s); // what has come until now is not for it
    if (life.stop_requested())
        co_return false;
    const bool isWritten = co_await changeStore([rule](const Store &store) { return store.upsert(rule); });
    if (!life.stop_requested() && emailAutomationsEnabled())
        tick(u"rule"_s); // at once: the first look at the inbox is only taken once there is a rule
    co_return isWritten;
}

/// The page shows the stored rules, so one that can't be changed springs back.
static void sayIfRefused(bool isWritten)
{
    if (!isWritten)
        StorageNews::tell(u"The email rules are as they were: the change could not be saved."_s);
}

void EmailAutomationService::deleteRule(const QString &id)
{
    auto deleting = changeStore([id](const Store &store) { return store.deleteRule(id); });
    QCoro::connect(std::move(deleting), this, sayIfRefused);
}

void EmailAutomationService::toggleRule(const QString &id)
{
    auto toggling = changeStore([id](const Store &store) {
        // Flips the value as it is stored at that moment, not the copy from the last reload, which
        // may be out of date.
        return store.changeRule(id, [](EmailAutomationRule &rule) { rule.enabled = !rule.enabled; });
    });
    QCoro::connect(std::move(toggling), this, sayIfRefused);
}

void EmailAutomationService::setEnabled(bool isEnabled)
{
    emailAutomationsEnabled.set(isEnabled);
    startPolling();
}

// If a tick is already scheduled, none is added, so repeated calls don't cause more passes.
void EmailAutomationService::startPolling()
{
    if (!emailAutomationsEnabled())
        stopPolling();
    else if (!m_timer.isWaiting())
        tick(u"start"_s);
}

void EmailAutomationService::tick(const QString &reason)
{
    // Restarted before the poll, so the next tick is due 45 seconds after this one, however long
    // the pass takes. If the pass still runs by then, poll() answers "busy".
    m_timer.start(*Platform::current().clock, pollInterval, [this] { tick(u"timer"_s); });
    poll(reason);
}

QCoro::Task<QString> EmailAutomationService::poll(QString reason)
{
    if (!emailAutomationsEnabled())
        co_return u"disabled"_s;
    if (std::exchange(m_isPollInFlight, true))
        co_return u"busy"_s;
    const std::stop_token life = m_life.token();
    const QString note = co_await pass(reason);
    // After a stop the object may be gone, so its flag is left alone.
    if (!life.stop_requested())
        m_isPollInFlight = false;
    co_return note;
}

QCoro::Task<QString> EmailAutomationService::pass(QString reason)
{
    const std::stop_token life = m_life.token();
    auto [rules, seen] =
        co_await withStore([](const Store &store) { return std::pair(store.loadRules(), store.loadSeen()); });
    rules.removeIf([](const EmailAutomationRule &rule) { return !rule.enabled; });
    if (life.stop_requested() || (rules.isEmpty() && !m_isSeeded))
        co_return u"no rules"_s;
    // Without rules all of it is only passed over: a rule that is made later is for the mail that comes then.
    const QString note = co_await considerInbox(rules, seen, reason);
    co_return rules.isEmpty() ? u"no rules"_s : note;
}

QCoro::Task<QString> EmailAutomationService::considerInbox(QList<EmailAutomationRule> rules, QStringList seen,
                                                           QString reason)
{
    const std::stop_token life = m_life.token();
    const auto isOld = [this](const EmailMessageSnapshot &message) {
        return message.dateReceived.isValid() && m_oldUntil.isValid() && message.dateReceived <= m_oldUntil;
    };
    const auto isSeen = [this, &seen](const EmailMessageSnapshot &message) {
        return seen.contains(message.id) || m_unsavedSeen.contains(message.id);
    };
    int depth = std::exchange(m_hasMore, false) ? mostNewMessages : scannedMessages;
    Mail::Inbox inbox = co_await MacProductivityService::mailScanMessages(depth);
    const bool isFull = inbox && inbox->size() == scannedMessages;
    // Twelve results with an unknown oldest one mean that more new mail may lie behind it, so the
    // scan is repeated with 100. If the twelfth is seen or old, what lies behind it is taken to be
    // so too.
    if (!life.stop_requested() && m_isSeeded && isFull && !isSeen(inbox->last()) && !isOld(inbox->last())) {
        depth = mostNewMessages;
        inbox = co_await MacProductivityService::mailScanMessages(depth);
    }
    // What is there at the first look is old. An empty inbox counts, or the first mail to arrive would be taken for old.
    const bool isFirstLook = !life.stop_requested() && inbox && !std::exchange(m_isSeeded, true);
    if (life.stop_requested() || !inbox || inbox->isEmpty())
        co_return u"no messages / Mail unavailable (%1)"_s.arg(reason);

    // Fewer than twelve mails mean that nothing lies behind them, so no limit is set. With twelve,
    // an older thirteenth that moves up after a deletion is dated no later than m_oldUntil and
    // gets passed over.
    if (isFirstLook && inbox->size() == scannedMessages)
        m_oldUntil = lastArrivalBehind(*inbox);

    const auto unanswered = isFirstLook ? co_await withStore(unansweredIn) : QHash<QString, QString>();
    if (life.stop_requested())
        co_return {};

    QStringList passedOver;
    const bool wasBehind = std::exchange(m_isBehind, false);
    int fired = 0, answers = 0;
    for (const EmailMessageSnapshot &message : *inbox) {
        if (!isFirstLook && isSeen(message))
            continue;
        // Goes into this pass's copy only, so a mail that is put off below is considered again
        // next time. After the first look, it also skips an id that the inbox lists twice.
        seen << message.id;
        const bool isUnanswered = unanswered.contains(message.id);
        // A waiting mail goes back to the rule that handed it over, without being matched again.
        // If that rule was deleted or disabled, none is found and the mail is marked as seen. For
        // other mail the first rule that fires wins.
        const auto rule = std::ranges::find_if(rules, [&](const EmailAutomationRule &each) {
            return isUnanswered ? each.id == unanswered[message.id]
                                : EmailAutomationMatcher::fires(each, message, now());
        });
        if ((!isUnanswered && (isFirstLook || isOld(message))) || rule == rules.end()) {
            passedOver << message.id;
            continue;
        }
        const bool needsBrain = rule->action != EmailAutomationActionKind::FlagUrgent;
        // Of five mails for the brain, two fire and three are put off unmarked. The loop goes on,
        // so that urgent ones among the rest still fire in this pass.
        if (needsBrain && answers == answersInOnePass && !isFirstLook) {
            // A deep scan is followed by another: once the newest twelve are seen, a scan of
            // twelve would look finished while older mails still wait.
            m_hasMore = depth > scannedMessages;
            m_isBehind = true;
            continue;
        }
        answers += needsBrain;
        co_await fire(*rule, message, isUnanswered ? Firing::Again : Firing::First);
        if (life.stop_requested())
            co_return {};
        ++fired;
    }
    // After a weekend, the user is told of the first mails at once, and then of all others together, unless one is
    // urgent.
    const bool isUrgent = fired > answers;
    // `answers` counts the fired mails that needed the brain, so three fired with two answers
    // means one urgent. Five brain mails take passes of two, two and one: the first shows a
    // banner, the second is behind before and after and stays quiet, the third shows one for the
    // rest.
    if (host && (isUrgent || !(wasBehind && m_isBehind)))
        host->showBanner();
    co_await markSeen(passedOver);
    if (isFirstLook)
        co_return u"seeded %1 existing messages"_s.arg(inbox->size());
    if (fired > 0)
        co_return u"fired %1 · scanned %2 (%3)"_s.arg(fired).arg(inbox->size()).arg(reason);
    co_return u"scanned %1, no new matches (%2)"_s.arg(inbox->size()).arg(reason);
}

QCoro::Task<> EmailAutomationService::markSeen(QStringList ids)
{
    if (ids.isEmpty())
        co_return;
    const std::stop_token life = m_life.token();
    const bool isWritten = co_await withStore([ids](const Store &store) { return store.markSeenMany(ids); });
    if (!life.stop_requested() && !isWritten)
        m_unsavedSeen.unite({ids.cbegin(), ids.cend()});
}

QCoro::Task<> EmailAutomationService::fire(EmailAutomationRule rule, EmailMessageSnapshot message, Firing firing)
{
    const std::stop_token life = m_life.token();
    EmailAutomationRun run = co_await EmailAutomationActions::execute(rule, message, life);
    if (life.stop_requested())
        co_return;
    run.at = now();
    if (rule.action == EmailAutomationActionKind::HandoffAgent) {
        if (host)
            host->presentEmailHandoff(EmailHandoffPolicy::request(rule, message, run.summary, run.at));
        else
            run.summary += u" · no app host for handoff"_s;
        run.status = host ? EmailAutomationRunStatus::Skipped : EmailAutomationRunStatus::Partial;
    }

    // A handoff that the host has got stays out of the stored list, which is how unansweredIn()
    // finds it at the next start. The set in memory keeps later passes from firing it again.
    if (rule.action == EmailAutomationActionKind::HandoffAgent && host)
        m_unsavedSeen << message.id;
    else
        co_await markSeen(QStringList(message.id));
    if (life.stop_requested() || firing == Firing::Again)
        co_return;
    // Both writes share one job, so one reload shows both. The counters are changed on the stored
    // rule, since `rule` is a copy from the start of the pass, and writing that back would undo an
    // edit made meanwhile.
    co_await changeStore([run](const Store &store) {
        store.appendRun(run);
        return store.changeRule(run.ruleId, [&run](EmailAutomationRule &stored) {
            stored.lastRunAt = run.at;
            ++stored.runCount;
        });
    });
    if (life.stop_requested() || !host)
        co_return;
    if (rule.action == EmailAutomationActionKind::HandoffAgent) // so far: the stored run doesn't follow the answer
        run.summary += u" · waits for your click before an agent gets it"_s;
    host->present(run, rule);
}

#include "moc_EmailAutomationService.cpp"
