#include "App/Chat/ChatState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Talk/TalkState.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Platform/Pending.h"
#include "Platform/Platform.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/Talk/VoiceThreadStore.h"

using namespace Qt::StringLiterals;
using Role = OrchestratorChatMessage::Role;

qsizetype ChatState::streamingLineIndex() const
{
    const auto line = std::find_if(m_orchestratorChat.cbegin(), m_orchestratorChat.cend(),
                                   [this](const auto &line) { return m_open && line.id == m_open->line; });
    return line == m_orchestratorChat.cend() ? -1 : line - m_orchestratorChat.cbegin();
}

bool ChatState::showsOpenAnswer() const
{
    const qsizetype open = streamingLineIndex();
    return open >= 0 && m_orchestratorChat.at(open).text != OrchestratorChatMessage::placeholder;
}

void ChatState::rewriteAssistantLine(qsizetype index, const TurnAnswer &answer)
{
    QList<OrchestratorChatMessage> lines = m_orchestratorChat;
    lines[index].setAnswer(answer);
    lines[index].at = Platform::current().clock->now();
    lines[index].imagePaths.clear();
    publishChat(lines);
    m_app.talk()->setReplyText(answer.shown());
}

OpenAnswer ChatState::openAnswer(ChatTurnOrigin origin, const std::optional<QUuid> &question)
{
    if (isChatBusy())
        return {};
    QList<OrchestratorChatMessage> lines = m_orchestratorChat;
    const auto asked = std::ranges::find(lines, question, &OrchestratorChatMessage::id);
    if (asked != lines.end()) // others may have been answered while it waited
        std::rotate(asked, asked + 1, lines.end());
    lines << OrchestratorChatMessage{.role = Role::Assistant,
                                     .text = OrchestratorChatMessage::placeholder.toString(),
                                     .at = Platform::current().clock->now(),
                                     .origin = origin};
    const QUuid line = lines.constLast().id;
    m_open = Open{line, question, origin, lines.constLast().at};
    publishChat(lines);
    setIsChatBusy(true);
    return {*this, line};
}

QCoro::Task<OpenAnswer> ChatState::nextAnswer(ChatTurnOrigin origin, std::optional<QUuid> question,
                                              std::stop_token stop)
{
    while (!stop.stop_requested()) {
        if (OpenAnswer answer = openAnswer(origin, question))
            co_return answer;
        co_await nextSignal(this, &ChatState::isChatBusyChanged, stop);
    }
    co_return OpenAnswer();
}

QList<OrchestratorChatMessage> ChatState::chatBeforeQuestion() const
{
    if (!m_open)
        return m_orchestratorChat;
    const auto first = std::ranges::find_if(m_orchestratorChat, [this](const OrchestratorChatMessage &line) {
        return line.id == m_open->question || line.id == m_open->line;
    });
    return m_orchestratorChat.first(first - m_orchestratorChat.begin());
}

std::optional<QUuid> ChatState::streamingAssistantId() const
{
    return m_open ? std::optional(m_open->line) : std::nullopt;
}

void ChatState::appendStreamingAssistantDelta(const QString &piece)
{
    const qsizetype open = streamingLineIndex();
    if (piece.isEmpty() || open < 0)
        return;
    m_open->reader.add(piece);
    if (const QString shown = m_open->reader.shown(); !shown.isEmpty())
        rewriteAssistantLine(open, {shown});
    showProgress(VessaPersonality::currentName() + u'…');
}

void ChatState::showProgress(const QString &line)
{
    if (m_open)
        m_progress.show(StatusHold::Importance::Work, line);
    else
        m_app.activity()->tellNews(line);
}

void ChatState::emptyStreamingAssistant()
{
    if (const qsizetype open = streamingLineIndex(); open >= 0) {
        m_open->reader = {};
        rewriteAssistantLine(open, {OrchestratorChatMessage::placeholder.toString()});
    }
}

void ChatState::noteOnAnswer(const QString &note)
{
    if (m_open)
        noteOn(m_open->line, note);
}

void ChatState::noteOn(const QUuid &answer, const QString &note)
{
    const auto line = std::ranges::find(m_orchestratorChat, answer, &OrchestratorChatMessage::id);
    if (line == m_orchestratorChat.end())
        return;
    line->notes << note;
    if (ChatTurnOrigins::isLocal(line->origin)) // at once: what was changed stays so, whatever becomes of the answer
        VoiceThreadStore::shared().record(u"note"_s, note, Platform::current().clock->now());
}

void ChatState::noteOnEndedAnswer(const QString &note)
{
    VoiceThreadStore::shared().record(u"note"_s, note, Platform::current().clock->now());
    const qsizetype open = streamingLineIndex();
    for (qsizetype index = m_orchestratorChat.size() - 1; index >= 0; --index) {
        if (index != open && m_orchestratorChat.at(index).role == Role::Assistant) {
            m_orchestratorChat[index].notes << note;
            return;
        }
    }
}

void ChatState::tellDoneAllTheSame(const QString &change)
{
    appendOrchestratorChat(Role::System, u"Stopped, but this was done: %1"_s.arg(change));
}

void ChatState::finalizeStreamingAssistant(const TurnAnswer &answer)
{
    if (!m_open)
        return;
    const qsizetype open = streamingLineIndex();
    if (!answer.isEmpty() && open >= 0) {
        rewriteAssistantLine(open, answer);
    } else if (open >= 0 && m_orchestratorChat.at(open).text == OrchestratorChatMessage::placeholder) {
        QList<OrchestratorChatMessage> lines = m_orchestratorChat;
        const QStringList notes = lines.takeAt(open).notes;
        const auto question = std::ranges::find(lines, m_open->question, &OrchestratorChatMessage::id);
        if (question != lines.end()) // the brain must know what its tools have done, also without a word about it
            question->notes << notes;
        publishChat(lines);
    }
    m_open.reset();
    m_progress.end();
    setIsChatBusy(false);
}

void ChatState::appendReply(const TurnAnswer &answer, ChatTurnOrigin origin, const QString &note)
{
    if (answer.isEmpty())
        return;
    QList<OrchestratorChatMessage> lines = m_orchestratorChat;
    if (lines.isEmpty() || lines.constLast().role != Role::Assistant
        || lines.constLast().answer().shown() != answer.shown()) {
        lines << OrchestratorChatMessage{
            .role = Role::Assistant, .at = Platform::current().clock->now(), .origin = origin};
        lines.last().setAnswer(answer);
        if (!note.isEmpty())
            lines.last().notes << note;
        publishChat(lines);
    }
    m_app.talk()->setReplyText(answer.shown());
}
