#include "App/Chat/ChatState.h"

#include "Agent/Approval/IslandConfirmPolicy.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/IslandHotBriefCache.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "App/Turn/ChatTurns.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Screen/RegionScreenshotController.h"

using namespace Qt::StringLiterals;

void ChatState::openChatComposer()
{
    setShowChatComposer(true);
    m_app.island()->open(IslandState::Opening::Result, IslandPane::Chat);
}

void ChatState::closeChatComposer()
{
    setShowChatComposer(false);
    // Screenshots that are put away without a note must not go along with a later question. While the user takes another
    // one, his press beside the island closes it, too, and puts nothing away.
    if (chatInputDraft().trimmed().isEmpty() && !RegionScreenshotController::shared().isSelecting())
        takeScreenshots();
}

bool ChatState::chatComposerFieldFocused()
{
    return KeyFocus::shared().isTypingInto("composerField"_L1);
}

void ChatState::clearChatInputDraft()
{
    setChatInputDraft({});
    setChatInputEpoch(chatInputEpoch() + 1);
}

QString ChatState::unansweredWords() const
{
    const QString draft = chatInputDraft();
    if (!draft.isEmpty() || !m_open || m_open->origin != ChatTurnOrigin::LocalTyping)
        return draft;
    const auto asked = std::ranges::find(m_orchestratorChat, m_open->question, &OrchestratorChatMessage::id);
    return asked == m_orchestratorChat.end() ? draft : asked->text;
}

void ChatState::takeBackQuestion()
{
    setChatInputDraft(unansweredWords());
}

bool ChatState::cancelQuestion()
{
    const bool isElsewhere =
        m_open && (m_open->origin == ChatTurnOrigin::Remote || m_open->origin == ChatTurnOrigin::Injected);
    if (!turns().isRunning() || isElsewhere)
        return false;
    stopAnswer();
    return true;
}

ChatState::Sending ChatState::send(const QString &words)
{
    KeyFocus::shared().noteRequest();
    using enum IslandConfirmPolicy::Speech;
    if (!isChatBusy())
        return Sending::Ask;
    const auto meant = IslandConfirmPolicy::speechDecision(words);
    if ((meant == Deny || meant == Instead) && cancelQuestion())
        return meant == Deny ? Sending::Taken : Sending::Ask;
    if (meant == Deny && m_app.talk()->talkTurnBusy()) { // the question was spoken
        m_app.talk()->hardCancelTalk();
        return Sending::Taken;
    }
    // Once there are words of the open answer, a yes may be for these.
    if (!showsOpenAnswer() && confirmFlow()->answerInWords(words, ChatTurnOrigin::LocalTyping))
        return Sending::Taken;
    m_app.activity()->setStatusMessage(u"Still answering — press Return again once I'm done"_s);
    return Sending::Wait;
}

void ChatState::stopAnswer()
{
    if (!turns().isRunning())
        return m_app.talk()->hardCancelTalk();
    turns().cancel();
    m_app.activity()->setStatusMessage(u"Cancelled"_s);
}

void ChatState::sendOrchestratorChat()
{
    const QString typed = chatInputDraft().trimmed();
    const QString question = typed.isEmpty() ? screenshotNote() : typed;
    if (question.isEmpty())
        return;
    const Sending sending = send(question);
    if (sending == Sending::Wait)
        return;
    clearChatInputDraft();
    if (sending == Sending::Taken)
        return;
    turns().runOrchestratorChatTurn(
        {.turn = {.userText = question, .origin = ChatTurnOrigin::LocalTyping}, .attachImagePaths = takeScreenshots()});
}

void ChatState::ingestRegionScreenshot(const QString &path)
{
    ActivityState &activity = *m_app.activity();
    IslandState &island = *m_app.island();
    const Platform &platform = Platform::current();
    NotchDropBag bag = island.dropBag();
    bag.merge({path}, NotchDropBag::Replace::No, platform.folders.home, platform.clock->now());
    if (std::ranges::find(bag.items, path, &DroppedItem::path) == bag.items.end())
        return activity.setStatusMessage(u"Screenshot missing on disk"_s);
    if (bag.note.trimmed().isEmpty())
        bag.note = u"Region screenshot — answer about this image"_s;
    island.setDropBag(bag);
    m_app.sessions()->hotBriefCache().markDirty();

    if (island.showSettings()) // they would cover the chat
        island.closeSettings();
    openChatComposer();
    island.open(IslandState::Opening::FromAfar); // the note is typed next, and must not go to the window beneath

    activity.setStatusMessage(u"Screenshot ready — add a note or send"_s);
    m_app.talk()->setExpressionEvent(u"listening"_s);
    m_app.talk()->setAvatarAnim(u"thinking"_s);
    activity.pushActivity(ActivityKind::Lifecycle, u"Region screenshot"_s, Paths::lastComponent(path));
    appendOrchestratorChat(OrchestratorChatMessage::Role::System,
                           u"Screenshot ready — add a note below, or send as-is."_s, {path});
}

QStringList ChatState::takeScreenshots()
{
    QStringList paths;
    for (const DroppedItem &item : m_app.island()->dropBag().items)
        paths << item.path;
    if (paths.isEmpty())
        return {};
    m_app.island()->setDropBag({});
    // The line about a screenshot would go on asking for a note.
    QList<OrchestratorChatMessage> lines = m_orchestratorChat;
    const auto asksForNote = [&paths](const OrchestratorChatMessage &line) {
        return line.role == OrchestratorChatMessage::Role::System && line.imagePaths.size() == 1
            && paths.contains(line.imagePaths.constFirst());
    };
    if (lines.removeIf(asksForNote) > 0)
        publishChat(lines);
    return paths;
}

QString ChatState::screenshotNote() const
{
    const NotchDropBag &bag = m_app.island()->dropBag();
    return bag.isEmpty() ? QString() : bag.note.trimmed();
}

void ChatState::sendOrchestratorChatFromHud(const QString &text, ChatTurnOrigin origin)
{
    const QString question = text.trimmed();
    if (isChatBusy() || question.isEmpty())
        return;
    turns().runOrchestratorChatTurn(
        {.turn = {.userText = question, .origin = origin, .brain = OrchestratorBrainScope::Snapshot::forHud()},
         .expandIsland = false,
         .isFromHud = true});
}

void ChatState::openIslandFromHud(const std::optional<QString> &linkedSessionId)
{
    IslandState &island = *m_app.island();
    island.open(IslandState::Opening::FromAfar);
    openChatComposer();

    const QList<AgentSession> sessions = m_app.sessions()->agentSessions();
    const auto linked =
        linkedSessionId ? std::ranges::find(sessions, *linkedSessionId, &AgentSession::id) : sessions.end();
    if (linked == sessions.end()) {
        CompanionHudController &hud = *m_app.companion()->hud();
        if (chatInputDraft().trimmed().isEmpty()) {
            setChatInputDraft(hud.draft()); // begun there, and gone on with here
            hud.setDraft({});
        }
        return;
    }
    island.setIslandPane(IslandPane::Sessions);
    m_app.sessions()->activateSessionCard(*linked);
}
