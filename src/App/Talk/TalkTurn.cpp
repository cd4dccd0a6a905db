/*
 * Keeps the chat in step with a spoken turn, from the first partial words to the shown reply.
 * Partial words go to a composer as a draft; on release `commitPTTUserToChatOnRelease` takes them
 * back and writes the user's line, `finalizePTTUserTranscript` fills it with the final text, and a
 * publish method closes the answer. `m_pendingUserLine` ties these steps to one line and
 * `m_answer` holds the open answer, so repeated calls update instead of adding. `endPTTTurnChrome`
 * forgets the line but not the answer; `abandon` clears both.
 */
#include "App/Talk/TalkTurn.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Talk/Sessions/RivuderoSession.h"
#include "App/Talk/TalkState.h"
#include "App/Talk/TalkSurfaces.h"
#include "App/Turn/ChatTurns.h"
#include "App/Turn/TurnTexts.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/Realtime/GPTRealtimeSession.h"

using namespace Qt::StringLiterals;
using Line = OrchestratorChatMessage;

constexpr qint64 sameUtteranceMs = 2500;

template<typename Condition>
static void removeLines(ChatState &chat, Condition condition)
{
    // `removeIf` returns how many lines have gone, so an unchanged chat isn't published again.
    if (QList<Line> lines = chat.orchestratorChat(); lines.removeIf(condition))
        chat.publishChat(lines);
}

static void noteSpokenLine(AppState &app, const QString &text)
{
    VessaPersonality::repairLegacyVessaIdentityIfNeeded();
    app.activity()->pushActivity(ActivityKind::Voice, VessaPersonality::currentName(), Text::first(text, 160));
}

void TalkTurn::openPTTTurnIfNeeded()
{
    // Later calls in the same turn stop here, so the line already written stays the one to update.
    // A new turn forgets the former one's line and stops its work.
    if (std::exchange(m_isOpen, true))
        return;
    m_pendingUserLine.reset();
    m_turn.stop();
}

void TalkTurn::endPTTTurnChrome()
{
    m_isOpen = false;
    m_notedWords.clear();
    m_pendingUserLine.reset();
    m_turn.stop();
}

void TalkTurn::freeChat()
{
    m_answer.end();
}

void TalkTurn::abandon()
{
    // Noted while the answer is still open, as `freeChat` ends it.
    if (m_answer && !m_app.talk()->realtime().isLive()) // that model may act without a word
        m_app.chat()->noteOnAnswer(TurnTexts::stopped.toString());
    freeChat();
    // Runs before `endPTTTurnChrome` forgets the id. A line that has got its words no longer
    // equals the placeholder and stays.
    removeLines(*m_app.chat(),
                [this](const Line &line) { return line.id == m_pendingUserLine && line.text == Line::placeholder; });
    takeBackPartialTranscript();
    TalkSurfaces::hidePreview();
    endPTTTurnChrome();
}

void TalkTurn::ingestPartialTranscript(const QString &text)
{
    const QString words = text.trimmed();
    if (words.isEmpty())
        return;
    m_app.talk()->setPartialTranscript(words);
    // A draft may be overwritten if it is empty or holds just what was put there last: "open"
    // gives way to "open the", but "open x", edited by the user, stays.
    const auto isFree = [this](const QString &draft) { return draft.isEmpty() || draft == m_partialInComposer; };
    if (TalkSurfaces::isInHud(m_app)) {
        CompanionHudController &hud = *m_app.companion()->hud();
        if (!hud.isExpanded())
            hud.expand();
        if (isFree(hud.draft()))
            hud.setDraft(words);
    } else if (isFree(m_app.chat()->chatInputDraft())) {
        m_app.chat()->setChatInputDraft(words);
    }
    m_partialInComposer = words;
}

void TalkTurn::takeBackPartialTranscript()
{
    m_app.talk()->setPartialTranscript({});
    const QString words = std::exchange(m_partialInComposer, {});
    if (words.isEmpty())
        return;
    // Both composers are checked, as the words may stand in either; a draft that differs from them
    // is kept.
    if (m_app.chat()->chatInputDraft() == words)
        m_app.chat()->clearChatInputDraft();
    if (CompanionHudController &hud = *m_app.companion()->hud(); hud.draft() == words)
        hud.setDraft({});
}

void TalkTurn::commitPTTUserToChatOnRelease(const QString &seed)
{
    TalkState &talk = *m_app.talk();
    // Read before `takeBackPartialTranscript` empties it; a blank seed falls back on the words
    // heard so far.
    const QString text = (seed.trimmed().isEmpty() ? talk.partialTranscript() : seed).trimmed();
    openPTTTurnIfNeeded();
    noteSaidAt(Platform::current().clock->now());
    takeBackPartialTranscript();
    TalkSurfaces::raise(m_app);
    talk.setPartialTranscript(text);
    // A repeated release without words leaves the line that is there, instead of turning it back
    // into "…".
    if (!text.isEmpty() || !m_pendingUserLine)
        writeUserLine(text);
    showThinking(u"Transcribing…"_s);
}

void TalkTurn::finalizePTTUserTranscript(const QString &transcript)
{
    const QString text = transcript.trimmed();
    if (text.isEmpty()) {
        abandon();
        return m_app.talk()->endHudInput();
    }
    takeBackPartialTranscript();
    TalkSurfaces::raise(m_app);
    writeUserLine(text);
    showThinking(u"Thinking…"_s);
}

void TalkTurn::writeUserLine(const QString &text)
{
    ChatState &chat = *m_app.chat();
    QList<Line> lines = chat.orchestratorChat();
    const QDateTime now = Platform::current().clock->now();
    const bool isOpen = text.isEmpty() || m_app.talk()->rivudero().isReviewing();
    const QString shown = isOpen ? Line::placeholder.toString() : text;

    auto line = std::ranges::find(lines, m_pendingUserLine, &Line::id);
    if (line == lines.end()) {
        // A second report of the same words reuses the last line if it is the user's and less than
        // 2500 ms old: after 2400 ms no line is added, after 2500 ms one is.
        const bool isHeardAgain = !lines.isEmpty() && lines.last().role == Line::Role::User
            && lines.last().text == shown && lines.last().at.msecsTo(now) < sameUtteranceMs;
        if (!isHeardAgain)
            lines << Line{.role = Line::Role::User, .origin = ChatTurnOrigin::LocalVoice};
        line = lines.end() - 1;
    }
    m_pendingUserLine = line->id;
    // Unchanged text is neither dated anew nor published, so a line that is heard again keeps its
    // first time.
    if (std::exchange(line->text, shown) != shown) {
        line->at = now;
        chat.publishChat(lines);
    }
    // The same words are noted once in a turn, though `finalizePTTUserTranscript` may come several
    // times. An open line returns first, so "…" isn't taken for noted words.
    if (isOpen || std::exchange(m_notedWords, text) == text)
        return;
    m_app.talk()->setLastTranscript(text);
    m_app.activity()->pushActivity(ActivityKind::Voice, u"You"_s, text);
}

void TalkTurn::attachScreenshots()
{
    const QStringList screenshots = m_app.chat()->takeScreenshots();
    QList<Line> lines = m_app.chat()->orchestratorChat();
    const auto line = std::ranges::find(lines, m_pendingUserLine, &Line::id);
    if (screenshots.isEmpty() || line == lines.end())
        return;
    line->imagePaths = screenshots;
    m_app.chat()->publishChat(lines);
}

void TalkTurn::showThinking(const QString &statusLine)
{
    m_app.island()->setIslandPane(IslandPane::Chat);
    // The realtime model may be answering before its question is written down.
    if (m_app.talk()->realtime().state() != GPTRealtimeSession::State::Speaking) {
        m_app.talk()->setStatus(AgentStatus::Thinking);
        m_app.talk()->showWork(statusLine);
    }
    openAnswerLine();
}

void TalkTurn::openAnswerLine()
{
    if (!m_answer)
        m_answer = m_app.chat()->openAnswer(ChatTurnOrigin::LocalVoice, m_pendingUserLine);
}

void TalkTurn::publishLocalPTTAssistantTranscript(const TurnAnswer &answer)
{
    if (m_answer)
        m_answer.finish(answer);
    else
        m_app.chat()->appendReply(answer, ChatTurnOrigin::LocalVoice);
    m_app.talk()->setPttAnswerReady(true);
    noteSpokenLine(m_app, answer.display);
}

void TalkTurn::publishAnnouncement(const QString &text)
{
    m_app.chat()->confirmFlow()->passOver();
    // A busy chat keeps its open answer, so the announcement becomes a line of its own, and no
    // answer is reported ready.
    if (m_app.chat()->isChatBusy()) {
        m_app.chat()->appendOrchestratorChat(Line::Role::Assistant, text);
    } else {
        m_app.chat()->appendReply({text.trimmed()}, ChatTurnOrigin::Unknown);
        m_app.talk()->setPttAnswerReady(true);
    }
    noteSpokenLine(m_app, text);
}

void TalkTurn::publishRealtimeAnswer(const TurnAnswer &answer)
{
    ChatState &chat = *m_app.chat();
    if (m_answer) {
        m_answer.finish(answer);
    } else if (!chat.isChatBusy()) {
        chat.appendReply(answer, ChatTurnOrigin::LocalVoice);
    } else if (!answer.isEmpty()) { // beneath its own question, not beneath that of the turn that has the chat
        chat.publishChat(chat.orchestratorChat()
                         + QList{Line{.role = Line::Role::Assistant,
                                      .text = answer.display,
                                      .at = Platform::current().clock->now(),
                                      .origin = ChatTurnOrigin::LocalVoice}});
    }
}
