#include "App/Turn/NotchContextBrief.h"

#include "Agent/Approval/ToolApprovalGate.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "App/Turn/TurnTexts.h"
#include "Desktop/Accessibility/DesktopAXPolicy.h"
#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/AccessibilityGate.h"
#include "Desktop/Control/DesktopSafetyPolicy.h"
#include "Platform/Background.h"
#include "Platform/DateText.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenResourceBundle.h"
#include "Platform/Storage/UserFolders.h"
#include "Platform/Text.h"
#include "Safety/OutsideText.h"
#include "Safety/SecretText.h"
#include "Safety/UntrustedContent.h"
#include "Sessions/CardDetails.h"
#include "Sessions/Orders/OrderChoices.h"
#include "Sessions/Orders/SessionContinuation.h"
#include "Sessions/SessionCardUX.h"
#include "Sessions/SessionOrder.h"
#include "Sessions/Stores/SessionIslandPrefs.h"
#include "Sessions/Tracks/SessionTrackRegistry.h"
#include "Sessions/Watching/SessionWatchService.h"
#include "Settings/BrainSettings.h"
#include "Settings/HotkeySettings.h"
#include "Settings/ToolSettings.h"
#include "Settings/VoiceSettings.h"
#include "System/HostHardwareProfile.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;
using namespace BrillhavenSettings;

namespace {

struct Part
{
    QString text;
    QString source = {}; ///< for the fence around what others may have written
};

QStringList presenceLines(const AppState &app)
{
    VessaPersonality::repairLegacyVessaIdentityIfNeeded();
    const auto host = HostHardwareProfile::lastKnown();
    QStringList lines{"- "_L1 + DateText::present(Platform::current().clock->now()),
                      "- Panel: "_L1 + (app.island()->isExpanded() ? "expanded"_L1 : "collapsed"_L1),
                      "- Voice status: "_L1 + Cases::rawValue(app.talk()->status()),
                      u"- You are %1 — %2."_s.arg(VessaPersonality::currentName(), VessaPersonality::tagline()),
                      "- Avatar model: "_L1 + app.companion()->avatarModel(),
                      "- Voice backend: "_L1
                          + (voiceBackend() == VoiceBackend::Rivudero ? "Rivudero (included)"_L1 : "GPT Realtime"_L1)};
    return lines << "- Host: "_L1 + (host ? host->oneLiner() : u"(not known yet)"_s)
                 << "- Host load: "_L1 + HostHardwareProfile::liveLoadLine();
}

QStringList approvalLines(const AppState &app)
{
    QStringList lines{"- Tool approval: "_L1 + Cases::label(toolApprovalPosture())
                      + (ToolApprovalGate::shared().hasActiveGrant() ? u" · grant active"_s : QString())};
    for (const PendingInvocation &call :
         app.chat()->confirmFlow()->waitingCalls()) { // else "yes, later" would seem to be agreed
        lines << OutsideText::oneLine(
            u"- Not done: %1 (%2 %3) waits until the user clicks Yes on its card, then runs by itself. Call it again, just so, only if he agrees to it or asks for it again: then he can also say “yes” to its card."_s
                .arg(call.tool, call.target.question, Text::clipped(call.argsJSON, 1000)));
    }
    return lines;
}

/// A shell knows the folders only by their own names.
QStringList folderLines()
{
    const QString folders = UserFolders::shared().translations().join(u", "_s);
    return folders.isEmpty() ? QStringList() : QStringList{OutsideText::oneLine("- The user's "_L1 + folders)};
}

/// "Send it" is often about what the user has just written there. Reads many files: not for the main thread.
QList<Part> frontParts()
{
    const auto front = DesktopAXService::frontApp();
    if (!front)
        return {};
    QList<Part> parts{
        {OutsideText::oneLine(u"- In front: %1. “It” may be what the user wrote there just now."_s.arg(front->name))}};
    const auto window = DesktopAXPolicy::windowOf(Platform::current().windows->onScreen(), front->pid, {});
    const bool isSecret = DesktopSafetyPolicy::blockIfSensitive(front, desktopAllowSensitiveApps()).has_value();
    if (window && !window->title.isEmpty() && !isSecret) // of several letters, "this" is the one in front
        parts << Part{OutsideText::oneLine(window->title), u"title of the window in front"_s};
    return parts;
}

QStringList setupLines(const AppState &app)
{
    const BrainState &brain = *app.brain();
    const QString detail = brain.llmStatusDetail().isEmpty() ? QString() : u" (%1)"_s.arg(brain.llmStatusDetail());
    QStringList lines{
        OutsideText::oneLine(u"- Orchestrator brain: %1 · %2%3"_s.arg(
            BrainState::brainLine(), brain.llmHealthy() ? "online"_L1 : "offline"_L1, detail)),
        "- Open TTS profile: "_L1
            + (openTTSProfile() == OpenTTSProfile::OpenAI ? u"OpenAI TTS (Platform)"_s : u"Edge TTS (free ★)"_s),
        "- Realtime cloud voice: "_L1 + app.companion()->realtimeVoice(),
        "- Intern route: "_L1 + app.talk()->activeIntern(),
        "- OpenAI auth: "_L1 + brain.openAIKey()->label(),
        "- "_L1 + AccessibilityGate::statusLine()};
    if (!AccessibilityGate::isTrusted())
        lines << u"- Paste needs Accessibility once; then continue_session into the live window."_s;
    return lines;
}

/// `Turn` comes with every question, and so tells less: for the rest, there is a tool.
enum class Brief { Notch, Turn };

QString sessionLine(const AgentSession &session, const QDateTime &now, bool isWhole)
{
    QString line = u"  • [%1] id=%2 %3 %4"_s.arg(session.isSubagent() ? "SUB"_L1 : "SES"_L1, session.id,
                                                 session.sourceLabel(), session.projectName);
    if (const QString subfolder = CardDetails::subfolder(session); !subfolder.isEmpty())
        line += u'/' + subfolder;
    if (const QString name = SessionIslandPrefs::shared().givenTitle(session); !name.isEmpty())
        line += u", called \"%1\""_s.arg(name);
    if (session.gitBranch)
        line += " @"_L1 + *session.gitBranch;
    if (session.model && isWhole)
        line += u" [%1]"_s.arg(*session.model);
    line += u" — %1 (%2)"_s.arg(SessionWatchService::stateText(session), session.timeAgo(now));
    const QString asked = OrderChoices::lastAsked(session);
    const QString title = SessionCardUX::subtitle(session, Platform::current().folders.home).value_or(QString());
    const bool isFolder = title.startsWith(u'~') || title.startsWith(u'/');
    if (!title.isEmpty() && !isFolder && !asked.startsWith(title) && (isWhole || asked.isEmpty()))
        line += u" — task: "_s + Text::first(title, 80);
    if (!asked.isEmpty())
        line += u" — last asked \"%1\""_s.arg(asked);
    if (isWhole && !session.recentMessages.isEmpty() && !session.recentMessages.constLast().isUser) {
        constexpr qsizetype longestAsk = 1000;
        const QString text = session.recentMessages.constLast().text.simplified();
        // The choice that it leaves to the user stands at the end.
        const QString said = !SessionWatchService::needsUser(session) ? Text::clipped(text, 100)
            : Text::isLongerThan(text, longestAsk)                    ? u'…' + Text::last(text, longestAsk)
                                                                      : text;
        line += u" — answered \"%1\""_s.arg(said);
    }
    return OutsideText::oneLine(line);
}

/// Agents that wait for the user come first, and the assistant's own cards last. No session that runs is left out for
/// one that has ended.
QList<AgentSession> listedSessions(const QList<AgentSession> &sessions, qsizetype mostAgents)
{
    constexpr qsizetype mostOwn = 4;
    QList<AgentSession> agents, own;
    for (const AgentSession &session : sessions)
        (session.isPersonaCard() ? own : agents) << session;
    agents = SessionOrder::sortedBy(agents, [](const AgentSession &session) {
        return std::tuple(!SessionWatchService::needsUser(session),
                          !session.isSubagent() && SessionVoiceControl::hasEnded(session), session.isSubagent());
    });
    return agents.mid(0, mostAgents) + own.mid(0, mostOwn);
}

QList<Part> sessionParts(const QList<AgentSession> &sessions, Brief brief)
{
    const qsizetype mostAgents = brief == Brief::Notch ? 12 : 10;
    const qsizetype mostWhole = brief == Brief::Notch ? sessions.size() : 3;
    if (sessions.isEmpty())
        return {{TurnTexts::noSessions.toString()}};
    const QDateTime now = Platform::current().clock->now();
    QList<AgentSession> agents = sessions;
    agents.removeIf(std::mem_fn(&AgentSession::isPersonaCard));
    const auto subagents = std::ranges::count_if(agents, &AgentSession::isSubagent);
    const QString heading =
        u"- Coding sessions on island (%1 parent, %2 subagent, last ~20m) — THIS is the only session set for voice:"_s
            .arg(agents.size() - subagents)
            .arg(subagents);
    QStringList cards;
    for (const AgentSession &session : listedSessions(sessions, mostAgents))
        cards << sessionLine(session, now, cards.size() < mostWhole);
    return {{heading}, {cards.join(u'\n'), u"sessions"_s}};
}

/// The activity list holds the titles of pages, the subjects of mails, and whatever else strangers wrote. Agents that
/// wait for the user are left out here, as the sessions tell of them.
QList<Part> activityParts(const AppState &app, Brief brief, AskedAt place)
{
    const QString wait = Cases::label(SessionWatchService::Kind::AgentWait);
    const ActivityState &activity = *app.activity();
    QStringList lines;
    if (const auto &window = app.companion()->hud()->underlayContext(); window && place == AskedAt::Companion)
        lines << OutsideText::oneLine(window->contextLine());
    const QString &status = activity.statusMessage();
    if (brief == Brief::Notch && !status.isEmpty()) // in a turn, it only says that this has begun
        lines << "Status message: "_L1 + OutsideText::oneLine(status);
    for (const ActivityLine &line : activity.activityLines().mid(0, 6)) {
        if (line.title == wait || line.kind == ActivityKind::Voice) // what was said may be for another brain only
            continue;
        const QString detail = Text::clippedLine(line.detail.value_or(QString()), 80);
        lines << u"• "_s + OutsideText::oneLine(line.title) + (detail.isEmpty() ? QString() : ": "_L1 + detail);
    }
    if (lines.isEmpty())
        return {{u"- Recent activity: (none)"_s}};
    return {{u"- Recent activity:"_s}, {lines.join(u'\n'), u"activity"_s}};
}

/// To look for secrets takes longer than a frame, at the first time at least.
QCoro::Task<QString> joined(QList<Part> parts, bool tellsFront = false)
{
    co_return co_await Background::ResultOf([parts, tellsFront] {
        QStringList texts;
        for (const auto &[text, source] : (tellsFront ? frontParts() : QList<Part>()) + parts)
            texts << (source.isEmpty() ? SecretText::redacted(text) : UntrustedContent::fence(source, text));
        return texts.join(u'\n');
    });
}

} // namespace

QCoro::Task<QString> notchContextBrief(const AppState &app, AskedAt place)
{
    const QStringList own = presenceLines(app) + approvalLines(app) + folderLines() + setupLines(app)
        << SessionTrackRegistry::shared().contextBlock()
        << (superFastMode() ? u"- Assistant mode: Super Fast."_s : u"- Assistant mode: Super Smart (default)."_s)
        << withHotkeys(TurnTexts::wakeWords);
    return joined(QList<Part>{{own.join(u'\n')}} + sessionParts(app.sessions()->visibleAgentSessions(), Brief::Notch)
                  + QList<Part>{{TurnTexts::sessionRules.toString()}} + activityParts(app, Brief::Notch, place));
}

QCoro::Task<QString> turnContextBrief(const AppState &app, AskedAt place)
{
    const QString files = BrillhavenResourceBundle::locate(Platform::current().bundle).value_or(Bundle()).path;
    QStringList own = approvalLines(app) + folderLines() << withHotkeys(TurnTexts::usage).replace("{files}"_L1, files);
    if (const QString tracks = SessionTrackRegistry::shared().contextBlock(); !tracks.isEmpty())
        own << tracks;
    return joined(QList<Part>{{own.join(u'\n')}} + sessionParts(app.sessions()->visibleAgentSessions(), Brief::Turn)
                      + activityParts(app, Brief::Turn, place),
                  place == AskedAt::Elsewhere);
}
