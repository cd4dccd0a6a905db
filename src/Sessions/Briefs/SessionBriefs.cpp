/*
 * Turns a list of session cards into text: a short status to be spoken, and longer briefs cut to
 * fixed character budgets. A brief first chooses its cards, either those that the query matches or
 * those that ownSessions keeps, then orders them and lets a Narrator word them. The overview and
 * the updates are worded from the cards as they are; history, planning and recap also fetch lines
 * through Conversation or a log of updates. The order of the cards matters throughout, since
 * limits cut from the end of the list.
 */
#include "Sessions/Briefs/SessionBriefs.h"

#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Safety/OutsideText.h"
#include "Sessions/Briefs/Conversation.h"
#include "Sessions/Briefs/ProjectAboutStore.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Questions/SessionVoiceControl.h"
#include "Sessions/Questions/SessionVoiceControlMatching.h"
#include "Sessions/SessionCardUX.h"
#include "Sessions/SessionOrder.h"
#include "Sessions/Watching/SessionWatchService.h"

#include <functional>
#include <ranges>

using namespace Qt::StringLiterals;
using namespace SessionVoiceControl;

namespace {

using Cards = QList<AgentSession>;

constexpr qsizetype detailedCards = 8;
constexpr qsizetype listedCards = 40;
constexpr qsizetype historyCharacters = 9000;
// Shared evenly by the cards of a plan, yet no card gets more than historyCharacters: one card
// gets 9000, three get 4000 each.
constexpr qsizetype planningCharacters = 12'000;
constexpr qsizetype recapCharacters = 8000;
constexpr qsizetype recentChatCharacters = 4000;
constexpr QStringView noSessions = u"No coding sessions are on the island right now.";

QString oneLine(const QString &text, qsizetype limit)
{
    // The text is cut to four times the limit before it is flattened, so a huge message costs
    // little; the spare length makes up for line breaks and runs of spaces that vanish. For a
    // limit of 60, at most 240 characters are looked at.
    return Text::clipped(OutsideText::oneLine(Text::first(text, 4 * limit)).simplified(), limit);
}

/// The cards as they are spoken of at one moment.
class Narrator
{
public:
    const QDateTime now = Platform::current().clock->now();
    const CustomTitles titles = currentCustomTitles();

    QString name(const AgentSession &card) const { return oneLine(spokenName(card, titles), 60); }

    /// "lantern, harbor and Codex in sage", where another of them is in "sage", too.
    QString names(const Cards &cards) const
    {
        // The names are gathered first, since a card must also know of namesakes after it. At
        // least one card is needed: the last name is taken off without a check.
        QStringList names, all;
        for (const AgentSession &card : cards)
            names << name(card);
        for (qsizetype place = 0; const AgentSession &card : cards) {
            const QString &name = names[place++];
            all << (names.count(name) > 1 ? u"%1 in %2"_s.arg(card.sourceLabel(), name) : name);
        }
        const QString last = all.takeLast();
        return all.isEmpty() ? last : all.join(", "_L1) + " and "_L1 + last;
    }

    /// "lantern · Codex · running · 3m ago · branch main"
    QString heading(const AgentSession &card) const
    {
        QStringList parts{name(card), card.sourceLabel(), SessionWatchService::stateText(card),
                          card.timeAgo(now) + " ago"_L1};
        if (card.gitBranch)
            parts << "branch "_L1 + oneLine(*card.gitBranch, 60);
        return parts.join(u" · "_s);
    }
};

/// The sessions that the user started, those at work first. A host's card only groups some of them.
Cards ownSessions(Cards cards)
{
    // Gathered from the full list before anything is removed: a host's card goes if any card names
    // it as parent, even one that is removed itself. A host's card without such children stays.
    QSet<QString> parents;
    for (const AgentSession &card : std::as_const(cards))
        parents << card.parentSessionIdText();
    cards.removeIf([&parents](const AgentSession &card) {
        return (card.isSubagent() && !card.isHostedByApp()) || card.isPersonaCard()
            || (card.isHostAppCard() && parents.contains(card.id));
    });
    // false sorts before true, so busy cards lead, and within each half the less stale come first.
    // planningBrief cuts this list to its first few and counts on that order.
    return SessionOrder::sortedBy(std::move(cards), [](const AgentSession &card) {
        return std::pair(!card.isBusy(), SessionOrder::staleness(card));
    });
}

Cards asked(const std::optional<QString> &query, const Cards &sessions)
{
    // An empty result stands both for no query and for no match; callers then fall back to
    // ownSessions. The search itself gets the whole list.
    return query ? rankMatches(mentionedIn(*query, sessions), *query) : Cards();
}

std::optional<QString> onlyProjectOf(const Cards &cards)
{
    // Projects are compared by their friendly names, but the answer is the raw projectName of the
    // first card. No cards, or two different projects, give nothing.
    QSet<QString> projects;
    for (const AgentSession &card : cards)
        projects << friendlyProject(card.projectName);
    return projects.size() == 1 ? std::optional(cards.first().projectName) : std::nullopt;
}

bool isGiven(const std::optional<QString> &query)
{
    return query && !query->trimmed().isEmpty();
}

/// The user's last prompt, or the agent's answer to that: what the agent said before the prompt is none.
QString lastWords(const AgentSession &card, bool ofUser)
{
    // For the user, agent messages are skipped until a prompt is found. For the agent, the newest
    // message that is not blank decides alone: with prompt A, answer B, prompt C the user's words
    // are C and the agent's are empty, until an answer D follows.
    for (const SessionChatMessage &message : card.recentMessages | std::views::reverse) {
        if (!message.text.trimmed().isEmpty() && (message.isUser || !ofUser))
            return message.isUser == ofUser ? message.text : QString();
    }
    return {};
}

QString topicOf(const AgentSession &card)
{
    const QString subtitle = SessionCardUX::subtitle(card, Platform::current().folders.home).value_or(QString());
    for (const QString &text : {lastWords(card, true), subtitle, lastWords(card, false)}) {
        if (!text.trimmed().isEmpty())
            return oneLine(text, 100);
    }
    return {};
}

QString counted(qsizetype count, QLatin1StringView noun)
{
    return u"%1 %2%3"_s.arg(QString::number(count), noun, count == 1 ? ""_L1 : "s"_L1);
}

/// "lantern is", "lantern and harbor are", "5 are"
QString subjectOf(QStringList names)
{
    // Counted before duplicates go, as two sessions may share a name: for lantern twice, one name
    // is left for a count of two, so the text is "2 are" rather than "lantern are".
    const qsizetype count = names.size();
    names.removeDuplicates();
    const QString subject = count > 2 || names.size() < count ? QString::number(count) : names.join(" and "_L1);
    return subject + (count == 1 ? " is"_L1 : " are"_L1);
}

QList<DayRecapPolicy::TimedLine> linesBetween(const QDateTime &start, const QDateTime &end, const AgentSession &card,
                                              qsizetype limit)
{
    const QString updates = Paths::parent(card.transcriptPathText()) + "/updates.jsonl"_L1;
    QList<DayRecapPolicy::TimedLine> lines;
    if (card.transcriptPath)
        lines = DayRecapPolicy::timedLines(updates, DayRecapPolicy::bytesOfDays);
    if (!lines.isEmpty()) {
        // linesInWindow is told the start but not the end, so later lines must go first. The end
        // itself lies outside the span. Once the log has lines at all, the transcript is not
        // consulted, even if none of them falls in the span.
        lines.removeIf([&end](const auto &line) { return line.at >= end; });
        return DayRecapPolicy::linesInWindow(lines, start, limit);
    }
    // Unlike a log of updates, the end of a transcript may hold one long answer and nothing of the user.
    return Conversation::lastLines(card, limit, Conversation::Span{start, end});
}

} // namespace

TurnAnswer SessionVoiceControl::spokenOverview(const QList<AgentSession> &sessions, qsizetype maxItems)
{
    const Narrator narrator;
    Cards waiting;
    QStringList working;
    // The key function also sorts out who waits and who works, so sortedBy must call it once for
    // each card. A card that needs the user counts as waiting even when it is busy. Since false
    // sorts first, the waiting cards end up at the front.
    const Cards cards = SessionOrder::sortedBy(ownSessions(sessions), [&](const AgentSession &card) {
        const bool isWaiting = SessionWatchService::needsUser(card);
        if (isWaiting)
            waiting << card;
        else if (card.isBusy())
            working << narrator.name(card);
        return !isWaiting;
    });
    if (cards.isEmpty())
        return {u"No coding sessions are open right now."_s, u"No coding sessions are open."_s};

    // With lantern waiting, harbor busy and a third card idle, the lead reads "You have 3 sessions
    // open: lantern needs you, harbor is working." Idleness is mentioned just when there is
    // nothing else to say.
    QStringList states;
    if (!waiting.isEmpty())
        states << narrator.names(waiting) + (waiting.size() == 1 ? " needs you"_L1 : " need you"_L1);
    if (!working.isEmpty())
        states << subjectOf(working) + " working"_L1;
    if (states.isEmpty())
        states << (cards.size() == 1 ? u"it is idle"_s : u"all are idle"_s);
    const QString lead = u"You have %1 open: %2."_s.arg(counted(cards.size(), "session"_L1), states.join(", "_L1));

    QStringList lines{lead};
    for (qsizetype place = 0; const AgentSession &card : cards.mid(0, maxItems)) {
        // Holds because the sort above put the waiting cards first, so the first waiting.size()
        // places are theirs.
        const bool isWaiting = place++ < waiting.size();
        const QString state = isWaiting ? u"needs you, "_s + card.timeAgo(narrator.now) + " ago"_L1
            : card.isBusy()             ? u"working"_s
                                        : u"idle "_s + card.timeAgo(narrator.now);
        const QString topic = isWaiting ? oneLine(SessionWatchService::wordsOfAsk(card), 160) : topicOf(card);
        lines << u"• %1 (%2, %3)%4"_s.arg(narrator.name(card), card.sourceLabel(), state,
                                          topic.isEmpty() ? topic : u" — "_s + topic);
    }
    if (cards.size() > maxItems)
        lines << u"• …and %1 more"_s.arg(cards.size() - maxItems);
    return {lines.join(u'\n'), lead};
}

QString SessionVoiceControl::updatesBrief(const std::optional<QString> &query, const QList<AgentSession> &sessions)
{
    const Narrator narrator;
    const Cards matched = asked(query, sessions);
    const Cards cards = SessionOrder::sortedBy(matched.isEmpty() ? ownSessions(sessions) : matched,
                                               std::not_fn(SessionWatchService::needsUser));
    if (cards.isEmpty())
        return noSessions.toString();

    QStringList lines;
    if (matched.isEmpty() && isGiven(query))
        lines << u"No session matched \"%1\". These are all there are."_s.arg(oneLine(*query, 80));
    lines << counted(cards.size(), "session"_L1) + u':';
    for (qsizetype place = 0; const AgentSession &card : cards.mid(0, listedCards)) {
        lines << u"- %1 · id %2"_s.arg(narrator.heading(card), card.shortId());
        if (place++ >= detailedCards)
            continue;
        const QString said =
            SessionWatchService::needsUser(card) ? SessionWatchService::wordsOfAsk(card) : lastWords(card, false);
        for (const auto &[label, text] :
             {std::pair("  folder: "_L1, card.cwd), std::pair("  title: "_L1, card.subtitleText()),
              std::pair("  user: "_L1, lastWords(card, true)), std::pair("  agent: "_L1, said)}) {
            if (!text.isEmpty())
                lines << label + oneLine(text, 160);
        }
    }
    if (cards.size() > listedCards)
        lines << u"(%1 older ones left out)"_s.arg(cards.size() - listedCards);
    return lines.join(u'\n');
}

QString SessionVoiceControl::historyBrief(const std::optional<QString> &query, const QList<AgentSession> &sessions,
                                          qsizetype limit)
{
    const Cards matched = asked(query, sessions);
    // Without a match the latest card counts, busy or not, so the order of ownSessions is
    // replaced. Matches keep their rank.
    const Cards cards = matched.isEmpty() ? SessionOrder::newestFirst(ownSessions(sessions)) : matched;
    if (cards.isEmpty())
        return noSessions.toString();
    const QString note = matched.isEmpty() && isGiven(query)
        ? u"The query names none of the sessions; this is the latest one.\n"_s
        : QString();
    // Beside the one that is meant, another may have just been opened.
    const auto told =
        std::ranges::find_if(cards, [](const AgentSession &card) { return !card.recentMessages.isEmpty(); });
    const AgentSession &card = told == cards.end() ? cards.first() : *told;
    const QString ask = SessionWatchService::needsUser(card) // the conversation has no command that waits for approval
        ? u"\nNeeds the user: "_s + oneLine(SessionWatchService::wordsOfAsk(card), 900)
        : QString();
    return u"%1Session: %2%3\nConversation, newest first:\n%4"_s.arg(
        note, Narrator().heading(card), ask,
        Conversation::render(Conversation::lastLines(card, std::max<qsizetype>(limit, 1)), historyCharacters));
}

std::optional<QString> SessionVoiceControl::resolvePlanningTarget(const QString &userText,
                                                                  const QList<AgentSession> &sessions,
                                                                  const QString &priorChatBlob,
                                                                  const std::optional<QString> &activeProjectHint)
{
    const Cards cards = ownSessions(sessions);
    // Names in the request settle the matter, even without a result: if it names two projects,
    // neither the hint nor the chat is asked.
    if (const Cards named = mentionedIn(userText, cards); !named.isEmpty())
        return onlyProjectOf(named);
    if (const auto hinted = onlyProjectOf(match(activeProjectHint.value_or(QString()), cards)))
        return hinted;

    // Kept in step with cards, place by place, so that a name found below leads back to its card.
    // Both names and chat are put in lower case for the comparison.
    QStringList names;
    for (const AgentSession &card : cards)
        names << friendlyProject(card.projectName).toLower();
    const QStringList chat = priorChatBlob.right(recentChatCharacters).toLower().split(u'\n');
    // The latest line that names a project wins; if it names several, the one whose card comes
    // first does, thus busy ones before idle ones.
    for (const QString &line : chat | std::views::reverse) {
        const auto name = std::ranges::find_if(names, std::bind_front(ProjectFolders::isNamedIn, line));
        if (name != names.end())
            return cards[name - names.begin()].projectName;
    }
    return onlyProjectOf(cards);
}

QString SessionVoiceControl::planningBrief(const std::optional<QString> &query, const QList<AgentSession> &sessions,
                                           qsizetype messagesPerSession, qsizetype maxSessions)
{
    const Cards matched = asked(query, sessions);
    const Cards cards = (matched.isEmpty() ? ownSessions(sessions) : matched).mid(0, maxSessions);
    QStringList blocks{u"## PLANNING GROUND TRUTH"_s};
    if (matched.isEmpty())
        blocks << (cards.isEmpty() ? noSessions.toString()
                                   : u"The request names none of the sessions; these are the most active."_s);

    const Narrator narrator;
    for (const AgentSession &card : cards) {
        const auto about =
            ProjectAboutStore::shared().about(card.projectName, friendlyProject(card.projectName), card.cwd);
        blocks << u"### %1\nfolder: %2\nabout: %3\nConversation, newest first:\n%4"_s.arg(
            narrator.heading(card), oneLine(card.cwd, 200),
            oneLine(about.value_or(u"(unknown — do not invent)"_s), 300),
            Conversation::render(Conversation::lastLines(card, messagesPerSession),
                                 std::min(historyCharacters, planningCharacters / cards.size())));
    }
    return blocks.join("\n\n"_L1);
}

QString SessionVoiceControl::dayRecapBrief(const QList<AgentSession> &sessions,
                                           const QList<RecapActivity> &activityLines, const RecapOptions &options)
{
    const Narrator narrator;
    // The span is whole local days, and its end is the start of the day after the last one. On the
    // 10th, daysAgo 2 and days 2 give the 8th and 9th, with the end at the start of the 10th.
    const QDate firstDay = narrator.now.toLocalTime().date().addDays(-options.daysAgo);
    const QDate lastDay = firstDay.addDays(options.days - 1);
    const QDateTime start = firstDay.startOfDay(), end = lastDay.addDays(1).startOfDay();

    const Cards cards = SessionOrder::newestFirst(ownSessions(sessions));
    QList<std::pair<QString, QList<DayRecapPolicy::TimedLine>>> stories;
    QStringList others; // else the brain would take the stories for all there was
    for (const AgentSession &card : cards) {
        // The list is newest first, so the cards after this one are older still. Activity after
        // the end is no ground to skip a card: it may have worked within the span as well.
        if (card.lastActivity < start)
            break;
        // Once the stories are full, later cards get a heading and topic, and their conversations
        // are not read. Cards without lines in the span take up no place.
        if (stories.size() >= options.maxSessions)
            others << u"- %1: %2"_s.arg(narrator.heading(card), topicOf(card));
        else if (const auto lines = linesBetween(start, end, card, options.messagesPerSession); !lines.isEmpty())
            stories << std::pair(narrator.heading(card)
                                     + (card.cwd.isEmpty() ? QString() : u" · folder "_s + oneLine(card.cwd, 200)),
                                 lines);
    }

    // Each step overwrites the one before, so the last card without a process id, hence the
    // oldest, remains. Cards from before the span count too. If there is none, the first day
    // stands.
    QDate oldest = firstDay;
    for (const AgentSession &card : cards) {
        if (!card.cliPid) // a session that still runs is listed however long it has rested
            oldest = card.lastActivity.toLocalTime().date();
    }
    QStringList blocks{
        u"DAY RECAP from %1 to %2, of the latest coding sessions: nothing is known of any that ended "
        u"before %3, nor of what the user did without an agent: git log, notes_search and "
        u"calendar_events tell that. Conversations are newest first."_s.arg(
            firstDay.toString(Qt::ISODate), lastDay.toString(Qt::ISODate), oldest.toString(Qt::ISODate))};
    // Ten stories get 800 characters each, a single one gets all 8000. The loop does not run
    // without stories, so there is no division by zero.
    for (const auto &[heading, lines] : std::as_const(stories))
        blocks << u"## %1\n%2"_s.arg(heading,
                                     Conversation::render(lines, recapCharacters / stories.size(), u"ddd HH:mm "_s));
    if (stories.isEmpty())
        blocks << u"(no work in any of these in that time)"_s;
    if (!others.isEmpty())
        blocks << u"## %1, without their conversations\n%2"_s.arg(counted(others.size(), "older session"_L1),
                                                                  others.mid(0, listedCards).join(u'\n'));

    QStringList activity;
    for (const auto &[title, detail] : activityLines)
        activity << "- "_L1 + oneLine(detail.isEmpty() ? title : title + ": "_L1 + detail, 120);
    // These lines bear no time, so they are told just when the span reaches past the present
    // moment: for yesterday alone the end is the start of today, and they are left out.
    if (!activity.isEmpty() && end > narrator.now)
        blocks << "## Brillhaven activity\n"_L1 + activity.join(u'\n');
    return blocks.join("\n\n"_L1);
}
