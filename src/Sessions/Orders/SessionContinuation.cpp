#include "Sessions/Orders/SessionContinuation.h"

#include "Platform/Background.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/RemoteFolders.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/Focus/SessionFocus.h"
#include "Sessions/Hosts/SessionHostAppPolicy.h"
#include "Sessions/Hosts/T3CodeDiscovery.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/Orders/AgentPrompt.h"
#include "Sessions/Orders/AgentReadinessPolicy.h"
#include "Sessions/Orders/EditorChat.h"
#include "Sessions/Orders/OrderReceipt.h"
#include "Sessions/Questions/SessionVoiceControlMatching.h"
#include "Sessions/Stores/SessionIslandPrefs.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using SessionVoiceControl::Delivery;
using SessionVoiceControl::Focused;

// An order to an agent that runs (`continueInPlace`): its window comes to the front; its files tell whether it shows a
// dialog (`lookAt`), and its screen whether a draft or a menu stands at the prompt (`promptOf`). A draft is put aside.
// Then the text is pasted, all of that is looked at once more, as an agent at work may open a dialog at any moment, and
// only then Return is pressed. At last its files tell whether it has taken up the order (`follow`). Any of it may stop
// the order: in a dialog, a Return would choose what is marked.

namespace {

const QString unseenDraft =
    u"what was last typed there may still stand at its prompt, which this terminal doesn't show; "
    "send it, or clear it and press Return there"_s;
const QString handOffStopped = u"the hand-off was stopped"_s;
constexpr auto drawingTime = 1500ms;
constexpr auto closingTime = 600ms; // of a dialog that got its answer
constexpr auto takingTime = 6s;
constexpr auto longestStart = 40s;

struct Look
{
    TerminalProcess process;
    std::optional<QString> obstacle;
    bool isInEditor = false;
    bool takesAnswer = false; ///< it shows a question, which an order answers
    bool isStarting = false; ///< the obstacle may be gone in a moment

    bool mayShowPrompt() const { return !obstacle && !isInEditor && !takesAnswer; }
};

QString sessionNotFound()
{
    return RemoteFolders::anyHangs() ? u"its conversation can't be read while a network drive does not answer"_s
                                     : u"its process no longer has that session"_s;
}

/// Reading an editor's files does not tell which of a project's chats it shows; the newest is the likeliest.
std::optional<QString> obstacleInEditor(const AgentSession &target)
{
    const QList<AgentSession> cards = SessionDiscovery::shared().scan(ScanScope::Live);
    const auto card = std::ranges::find(cards, target.id, &AgentSession::id);
    if (card == cards.end())
        return sessionNotFound();
    if (card->subtitleText() == T3CodeDiscovery::waitingSubtitle || AgentReadinessPolicy::showsDialog(*card))
        return AgentReadinessPolicy::atDialog;
    const auto isNewerNeighbour = [&](const AgentSession &other) {
        return other.source == card->source && other.cwd == card->cwd && other.lastActivity > card->lastActivity;
    };
    if (!T3CodeDiscovery::isThread(*card) && (card->isSubagent() || std::ranges::any_of(cards, isNewerNeighbour)))
        return u"its editor may show another chat of that project"_s;
    return std::nullopt;
}

/// Whether an agent of the same kind and folder shows a dialog. Which of them has which conversation isn't always
/// known.
bool neighbourAsks(const AgentSession &target, const QList<AgentSession> &running)
{
    return AgentDriver::of(target).returnApproves && std::ranges::any_of(running, [&](const AgentSession &card) {
               return card.id != target.id && card.source == target.source && card.cwd == target.cwd
                   && AgentReadinessPolicy::showsDialog(card);
           });
}

/// An order answers the question that the agent asked when the user said yes to it, and no other.
std::optional<QString> obstacleByQuestion(const AgentSession &target, const AgentSession &now)
{
    const auto question = AgentReadinessPolicy::openQuestion(now);
    if (question == AgentReadinessPolicy::openQuestion(target))
        return std::nullopt;
    return question ? u"it asks something that this was not meant to answer"_s
                    : u"its question has been answered meanwhile"_s;
}

/// Reads processes and the agent's files anew: the list may be seconds old.
Look lookAt(const AgentSession &target, const QString &tabTitle)
{
    const Platform &platform = Platform::current();
    const auto status = target.cliPid ? platform.processes->status(*target.cliPid) : std::nullopt;
    if (!status)
        return {.obstacle = u"it is not running; a click on its card opens it again"_s};
    const TerminalProcess process{*target.cliPid, status->startTicks};
    const LiveAgentKind kind = LiveAgentKinds::fromSource(target.source);
    const Listening state = platform.terminals->listening(process);
    if (T3CodeDiscovery::isThread(target) || (kind == LiveAgentKind::Cursor && state == Listening::NoTerminal))
        return {process, obstacleInEditor(target), true};
    if (state != Listening::Yes) {
        const bool isNew = status->startedAt.addDuration(longestStart) > platform.clock->now();
        return {
            .process = process, .obstacle = Cases::label(state), .isStarting = isNew && state == Listening::NotReady};
    }

    const QList<AgentSession> running = SessionDiscovery::shared().runningNow(kind);
    const AgentDriver &driver = AgentDriver::of(kind);
    std::optional<Look> look;
    for (const AgentSession &card : running) {
        if (card.cliPid != target.cliPid || LiveAgentKinds::fromSource(card.source) != kind || card.cwd != target.cwd)
            continue;
        const AgentReadinessPolicy::Sighting sighting{card, status->startedAt,
                                                      driver.mayShowOpeningDialog(card, running, platform), tabTitle};
        look = {process, driver.obstacle(sighting, platform.clock->now())};
        look->isStarting = look->obstacle == AgentReadinessPolicy::justStarted;
        look->takesAnswer = !look->obstacle && AgentReadinessPolicy::showsDialog(card);
        if (!look->obstacle)
            look->obstacle = obstacleByQuestion(target, card);
        if (look->obstacle)
            break;
    }
    if (look && neighbourAsks(target, running))
        look->obstacle = u"%1 is waiting for an approval or an answer in that folder, and it may be this one"_s.arg(
            target.sourceLabel());
    return look.value_or(Look{process, sessionNotFound()});
}

/// Whether the user is in another window of that terminal program, which then tells only what that one shows.
bool hidesScreen(const TerminalProcess &process, WindowId window)
{
    const Platform &platform = Platform::current();
    const QList<DesktopWindow> windows = platform.windows->all();
    const auto shown = std::ranges::find(windows, window, &DesktopWindow::id);
    const auto active = std::ranges::find(windows, platform.windows->active(), &DesktopWindow::id);
    return shown != windows.end() && active != windows.end() && active->id != window
        && active->ownerPid == shown->ownerPid && platform.terminals->host(process) != "tmux"_L1;
}

/// None where the terminal can't be read, or nothing is known of the agent's prompt.
std::optional<AgentPrompt> promptOf(const AgentSession &target, const TerminalProcess &process, const Focused &focused)
{
    const bool isHidden = focused.isUsersTabShown || hidesScreen(process, focused.window);
    const auto screen = isHidden ? std::nullopt : Platform::current().terminals->screen(process);
    return screen ? AgentPrompt::on(*screen, LiveAgentKinds::fromSource(target.source)) : std::nullopt;
}

QCoro::Task<Look> lookAfresh(AgentSession target, QString tabTitle)
{
    co_return co_await Background::ResultOf([=] { return lookAt(target, tabTitle); });
}

/// In a terminal that can't be read there may be a draft. If there is none, the key that puts it aside does no harm.
bool mayHaveDraft(const std::optional<AgentPrompt> &prompt, const AgentSession &target)
{
    return prompt ? prompt->canPutAside : AgentDriver::of(target).putsDraftAside;
}

/// Why nothing may be typed now: it would go into a menu, or stand behind the user's own words.
std::optional<QString> obstacleAt(const std::optional<AgentPrompt> &prompt, bool takesAnswer)
{
    if (!prompt || (takesAnswer ? !prompt->text : prompt->isEmpty()))
        return std::nullopt;
    return prompt->text ? u"a draft or an open menu stands at its prompt"_s : u"it shows a menu or another page"_s;
}

struct PutAside
{
    std::optional<AgentPrompt> prompt; ///< as it is afterwards
    bool hasKey = false; ///< the terminal took the key for it; not every one can
};

/// Puts aside what stands at the prompt of Claude Code: a draft, or the last prompt, which an interruption brings back.
QCoro::Task<PutAside> putDraftAside(AgentSession target, Look now, Focused focused, std::stop_token stop)
{
    const Platform &platform = Platform::current();
    const TerminalDelivery key = co_await platform.terminals->press(now.process, TerminalKey::ControlS, stop);
    if (now.takesAnswer) // a question below which a draft stood takes no answer in the next moment
        co_await platform.clock->sleep(drawingTime, stop);
    for (const auto end = platform.clock->elapsed() + drawingTime;;) {
        const auto prompt = co_await Background::ResultOf([=] { return promptOf(target, now.process, focused); });
        if (!obstacleAt(prompt, now.takesAnswer) || stop.stop_requested() || platform.clock->elapsed() >= end)
            co_return PutAside{prompt, key.outcome == TerminalDelivery::Sent};
        co_await platform.clock->sleep(50ms);
    }
}

/// An agent at work may have opened a dialog while the text was on its way. Its prompt needs a moment to show the text.
QCoro::Task<bool> mayPressReturn(AgentSession target, Focused focused, QString order)
{
    enum Answer { No, NotYet, Yes };
    Clock &clock = *Platform::current().clock;
    for (const auto end = clock.elapsed() + drawingTime;;) {
        const Answer answer = co_await Background::ResultOf([=] {
            const Look look = lookAt(target, focused.tabTitle);
            const auto prompt = look.mayShowPrompt() ? promptOf(target, look.process, focused) : std::nullopt;
            return look.obstacle ? No : !prompt || prompt->holds(order) ? Yes : NotYet;
        });
        if (answer != NotYet || clock.elapsed() >= end)
            co_return answer == Yes;
        co_await clock.sleep(50ms);
    }
}

/// Types the order, unless a draft of the user may stand at the prompt. `untouchedSince` was read before the window
/// came to the front: a terminal tells its agent of that as of a key.
QCoro::Task<TerminalDelivery> typeAtPrompt(AgentSession target, Look now, Focused focused, QString order,
                                           QDateTime untouchedSince, std::stop_token stop)
{
    const TerminalProcess process = now.process;
    auto prompt = co_await Background::ResultOf([=] { return promptOf(target, process, focused); });
    UnsentText &unsent = KeyFocus::shared().unsentText();
    const bool isPutAside = mayHaveDraft(prompt, target);
    const PutAside aside = isPutAside ? co_await putDraftAside(target, now, focused, stop) : PutAside{prompt};
    prompt = aside.prompt;
    auto obstacle = obstacleAt(prompt, now.takesAnswer);
    if (!prompt && !aside.hasKey && unsent.stands(focused.window, untouchedSince))
        obstacle = unseenDraft;
    if (obstacle && now.takesAnswer) // there, Return would choose what is marked
        obstacle = AgentReadinessPolicy::atDialog;
    if (obstacle || stop.stop_requested())
        co_return TerminalDelivery{.reason = obstacle.value_or(handOffStopped)};
    // Where a menu may be open that nobody can see.
    const bool isSafer = !prompt && AgentDriver::of(target).altReturnSends;
    const TerminalKey end = isSafer ? TerminalKey::AltReturn : TerminalKey::Return;
    const auto isStillReady = [=] { return mayPressReturn(target, focused, Terminals::asPaste(order)); };
    const QDateTime begun = Platform::current().clock->now();
    const TerminalDelivery delivery =
        co_await Platform::current().terminals->sendLine(process, order, isStillReady, stop, end);
    if (delivery.outcome == TerminalDelivery::NotSubmitted)
        unsent.note(focused.window, begun); // or the next order would send it along
    if (isPutAside && now.takesAnswer)
        co_await Platform::current().clock->sleep(closingTime);
    if (isPutAside
        && (now.takesAnswer || delivery.outcome == TerminalDelivery::NotSent)) // a prompt brings it back itself
        co_await Platform::current().terminals->press(process, TerminalKey::ControlS);
    co_return delivery;
}

QString nameOf(const AgentSession &card)
{
    return u"%1 · %2 (%3)"_s.arg(card.sourceLabel(), SessionIslandPrefs::shared().displayTitle(card), card.shortId());
}

QString consequenceOf(TerminalDelivery::Outcome outcome)
{
    switch (outcome) {
    case TerminalDelivery::Sent: return {};
    case TerminalDelivery::NotSent: return u"Nothing was sent."_s;
    case TerminalDelivery::NotSubmitted: return u"The order was not submitted; its text may stand at the prompt."_s;
    case TerminalDelivery::Unconfirmed: return u"It may have arrived: look before sending it again."_s;
    }
    Q_UNREACHABLE();
}

Delivery ended(const AgentSession &card, const TerminalDelivery &delivery)
{
    const QString line = delivery.outcome == TerminalDelivery::Sent
        ? u"Typed into live %1 inject=%2"_s.arg(nameOf(card), Cases::rawValue(delivery.road))
        : u"PASTE_FAILED into %1: %2. %3"_s.arg(nameOf(card), delivery.reason, consequenceOf(delivery.outcome));
    const QString agent = SessionIslandPrefs::shared().agentTitle(card);
    const QString news = delivery.outcome == TerminalDelivery::Sent
        ? agent + " has the order."_L1
        : u"%1: %2. %3"_s.arg(agent, delivery.reason, consequenceOf(delivery.outcome));
    return {delivery.outcome, line, news};
}

} // namespace

bool SessionVoiceControl::hasEnded(const AgentSession &card)
{
    return !card.cliPid && !SessionHostAppPolicy::isHerdrSurface(card)
        && LiveAgentKinds::runsInTerminal(LiveAgentKinds::fromSource(card.source));
}

QList<AgentSession> SessionVoiceControl::addressees(const QString &query, const QList<AgentSession> &sessions)
{
    QList<AgentSession> agents = sessions; // without the persona's notes on orders, which are titled "Claude · acme"
    agents.removeIf(std::mem_fn(&AgentSession::isPersonaCard));
    QList<AgentSession> cards = rankMatches(match(query, agents), query);
    if (!std::ranges::all_of(cards, hasEnded))
        cards.removeIf(hasEnded);
    else if (cards.size() > 1)
        cards.resize(1);
    return cards;
}

/// Sends the order to an agent whose window, if it has one, is in front; several tabs may share that. For
/// `untouchedSince` see `typeAtPrompt`.
static QCoro::Task<TerminalDelivery> deliver(AgentSession target, QString order, SessionVoiceControl::Focused focused,
                                             QDateTime untouchedSince, std::stop_token stop)
{
    if (stop.stop_requested())
        co_return TerminalDelivery{.reason = handOffStopped};
    co_await KeyFocus::shared().pauseInTyping(stop); // what the user types at that very prompt would go along
    const Look now = co_await lookAfresh(target, focused.tabTitle);
    if (now.obstacle || stop.stop_requested())
        co_return TerminalDelivery{.reason = now.obstacle.value_or(handOffStopped)};
    if (!now.isInEditor)
        co_return co_await typeAtPrompt(target, now, focused, order, untouchedSince, stop);

    const bool isThread = T3CodeDiscovery::isThread(target);
    if (!focused.window)
        co_return TerminalDelivery{.reason =
                                       u"its window is not in view on this workspace; bring it there and ask again"_s};
    if (isThread && !focused.isShown)
        co_return TerminalDelivery{.reason = u"its conversation could not be selected; open it there and ask again"_s};
    const QString line = Terminals::oneLine(order);
    const auto isStillReady = [=] { return mayPressReturn(target, focused, line); };
    const EditorChat::Address address{now.process.pid, isThread ? QString() : Paths::lastComponent(target.cwd)};
    co_return co_await EditorChat::sendLine(address, line, isStillReady, stop);
}

/// What becomes of an order whose text and Return went out.
static QCoro::Task<Delivery> follow(AgentSession target, QString order, QString mark, TerminalDelivery delivery,
                                    std::stop_token stop)
{
    if (co_await OrderReceipt::comesTo(target, order, mark, takingTime, stop)) {
        const QString refusal = co_await OrderReceipt::refusal(target, mark, stop);
        if (!refusal.isEmpty())
            co_return ended(target,
                            {TerminalDelivery::Unconfirmed, delivery.road, u"it answered \"%1\""_s.arg(refusal)});
        co_return ended(target, {TerminalDelivery::Sent, delivery.road});
    }
    if (!Platform::current().processes->status(target.cliPidOrZero()))
        co_return ended(target, {.reason = u"it was closed before it took up the order"_s});
    Delivery typed = ended(target, delivery);
    if (typed.isSent()) {
        typed.isSeen = false;
        typed.news = u"Typed into %1; it can't be seen from here whether it has begun."_s.arg(
            SessionIslandPrefs::shared().agentTitle(target));
    }
    co_return typed;
}

/// For an agent whose window has just come to the front, perhaps with the keys: beside a dialog, any of them may be an
/// answer.
static void giveBackKeys(const KeyFocus::Place &user, const Focused &focused)
{
    const bool wasElsewhere = user.overlay || user.window != focused.window;
    if (focused.window && wasElsewhere && Platform::current().windows->active() == focused.window)
        KeyFocus::shared().returnTo(user);
}

/// Where the user answers or clears what stands in the way of an order.
static void showObstacle(const Focused &focused)
{
    if (focused.window)
        Platform::current().windows->raise(focused.window);
}

QCoro::Task<Delivery> SessionVoiceControl::continueInPlace(AgentSession target, QString text, QString mark,
                                                           std::stop_token stop)
{
    Focused focused;
    const QDateTime untouchedSince = Platform::current().terminals->untouchedSince({target.cliPidOrZero()});
    const KeyFocus::Place user = KeyFocus::shared().place();
    if (!hasEnded(target))
        focused = co_await focusOnScreen(target, Terminals::Reach::Screen);
    const TerminalDelivery delivery = co_await deliver(target, text, focused, untouchedSince, stop);
    giveBackKeys(user, focused); // an editor took the order only with them
    if (delivery.outcome == TerminalDelivery::NotSent && !stop.stop_requested())
        showObstacle(focused);
    const bool isInEditor = // whose chat field has shown that it took the order
        Platform::current().terminals->listening({target.cliPidOrZero()}) == Listening::NoTerminal;
    const Delivery outcome = ended(target, delivery);
    co_return outcome.mayHaveArrived() && !isInEditor ? co_await follow(target, text, mark, delivery, stop) : outcome;
}

QCoro::Task<std::optional<Delivery>> SessionVoiceControl::obstacleTo(AgentSession target)
{
    // Its prompt is read only once its window is in front: what a terminal shows until then may be another agent's.
    const Look look = co_await lookAfresh(target, {});
    if (!look.obstacle || look.isStarting)
        co_return std::nullopt;
    if (!hasEnded(target)) {
        const KeyFocus::Place user = KeyFocus::shared().place();
        const Focused focused = co_await focusOnScreen(target, Terminals::Reach::Screen);
        giveBackKeys(user, focused);
        showObstacle(focused);
    }
    co_return ended(target, TerminalDelivery{.reason = *look.obstacle});
}

QCoro::Task<bool> SessionVoiceControl::hasFreePrompt(AgentSession agent)
{
    struct Sight
    {
        bool isFree = false;
        QList<WindowId> windows; ///< that may show the agent
    };
    const Sight sight = co_await Background::ResultOf([=] {
        const Platform &platform = Platform::current();
        const Look look = lookAt(agent, {});
        const auto prompt = look.mayShowPrompt() ? promptOf(agent, look.process, {}) : std::nullopt;
        Sight found{!look.obstacle && !obstacleAt(prompt, look.takesAnswer)};
        for (const DesktopWindow &window : prompt ? QList<DesktopWindow>() : platform.windows->all()) {
            if (platform.terminals->placeIn(window, look.process) != TerminalPlace::Elsewhere)
                found.windows << window.id;
        }
        return found;
    });
    const UnsentText &unsent = KeyFocus::shared().unsentText();
    co_return sight.isFree &&std::ranges::none_of(sight.windows,
                                                  [&unsent](WindowId window) { return unsent.stands(window); });
}

QCoro::Task<> SessionVoiceControl::awaitPrompt(AgentSession agent, std::stop_token stop)
{
    Clock &clock = *Platform::current().clock;
    Windows &desktop = *Platform::current().windows;
    Focused focused;
    const auto isItsWindow = [&](const DesktopWindow &window) { return window.id == focused.window; };
    const auto end = clock.elapsed() + longestStart;
    for (Look look = co_await lookAfresh(agent, {}); look.isStarting && clock.elapsed() < end;) {
        if (stop.stop_requested())
            break;
        if (!focused.window)
            focused = co_await focusOnScreen(agent, Terminals::Reach::Screen);
        const QList<DesktopWindow> windows = desktop.all();
        if (const auto window = std::ranges::find_if(windows, isItsWindow); window != windows.end())
            focused.tabTitle = window->title; // the window is not raised again: the user may have turned to other work
        look = co_await lookAfresh(agent, focused.tabTitle);
        if (look.isStarting)
            co_await clock.sleep(1s, stop);
    }
}
