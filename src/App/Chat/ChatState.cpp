/*
 * Keeps the lines of the chat and passes each change on to the list model, the signal, the
 * revision and the sessions' cache. Appending works on a copy of the list and ends in the same
 * publishing step. The constructor ties the composer's draft to its store, and the open cards to
 * the island's questions.
 */
#include "App/Chat/ChatState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/IslandHotBriefCache.h"
#include "App/Sessions/SessionsState.h"
#include "App/Turn/ChatTurns.h"
#include "Platform/Platform.h"

#include <QFileInfo>

using namespace std::chrono_literals;

constexpr qsizetype mostChatLines = 80;
constexpr auto repeatWindow = 2500ms;

// A picture makes a line new in any case. Otherwise the same words from the same role and origin
// are a repeat 2,400 ms later, but no longer at 2,500 ms.
static bool repeats(const OrchestratorChatMessage &line, const OrchestratorChatMessage &last)
{
    return line.imagePaths.isEmpty() && last.imagePaths.isEmpty() && line.role == last.role && line.text == last.text
        && line.origin == last.origin && line.at - last.at < repeatWindow;
}

/// A card that is asked anew is another question.
static QString momentOf(const auto &card)
{
    return card.id + card.createdAt.toString(Qt::ISODateWithMs);
}

ChatState::ChatState(AppState &app)
    : m_app(app),
      m_keptDraft(BrillhavenSettings::chatDraft, [this] { return unansweredWords(); }),
      m_progress(*app.activity())
{
    // Set before the connections are made, so that restoring the draft does not set off a store.
    setChatInputDraft(m_keptDraft.stored());
    connect(this, &ChatState::chatInputDraftChanged, &m_keptDraft, &KeptDraft::storeSoon);
    connect(this, &ChatState::isChatBusyChanged, &m_keptDraft, &KeptDraft::storeSoon);
    using enum IslandState::Question;
    connect(this, &ChatState::islandConfirmChanged, this, [this] {
        const auto momentIfOf = [this](IslandConfirm::Kind kind) {
            return islandConfirm() && islandConfirm()->kind == kind ? momentOf(*islandConfirm()) : QString();
        };
        // Both are set at each change. The kind without a card gets an empty text, so no moment of
        // an earlier card lingers.
        m_app.island()->setQuestion(ToolCall, momentIfOf(IslandConfirm::Kind::ToolCall));
        m_app.island()->setQuestion(Mail, momentIfOf(IslandConfirm::Kind::Mail));
    });
    connect(this, &ChatState::chatInlinePromptChanged, this, [this] {
        m_app.island()->setQuestion(Travel, chatInlinePrompt() ? momentOf(*chatInlinePrompt()) : QString());
    });
}

ChatState::~ChatState()
{
    // Has to come before the reset: the words of a question that is still open count as unanswered
    // too.
    m_keptDraft.storeNow();
    m_open.reset(); // whoever still answers has nobody left to tell
}

ChatTurns &ChatState::turns()
{
    // Made at the first call. As the last member it is destroyed first, while the others still
    // stand.
    if (!m_turns)
        m_turns = std::make_unique<ChatTurns>(m_app);
    return *m_turns;
}

void ChatState::publishChat(const QList<OrchestratorChatMessage> &lines)
{
    // Of 81 lines the oldest is dropped. The list and its model are both renewed before anyone is
    // told.
    m_orchestratorChat = lines.last(std::min(lines.size(), mostChatLines));
    m_orchestratorChatModel.assign(m_orchestratorChat);
    Q_EMIT orchestratorChatChanged();
    setChatRevision(chatRevision() + 1);
    m_app.sessions()->hotBriefCache().chatChanged();
}

QUuid ChatState::appendOrchestratorChat(OrchestratorChatMessage::Role role, const QString &text,
                                        const QStringList &imagePaths, ChatTurnOrigin origin)
{
    OrchestratorChatMessage line{.role = role,
                                 .text = text.trimmed(),
                                 .at = Platform::current().clock->now(),
                                 .imagePaths = imagePaths,
                                 .origin = origin};
    // Done before the check for emptiness, so a line with nothing but vanished pictures is not
    // added and yields a null id.
    line.imagePaths.removeIf([](const QString &path) { return !QFileInfo::exists(path); });
    if (line.text.isEmpty() && line.imagePaths.isEmpty())
        return {};

    // A note goes above a reply that is being written. Below it, it would look as if a second reply were coming.
    QList<OrchestratorChatMessage> lines = m_orchestratorChat;
    const qsizetype open = streamingLineIndex();
    // If the reply is open at index 4 of five lines, a note takes index 4 and pushes the reply to
    // 5. A line of the user goes to the end.
    const qsizetype place = role != OrchestratorChatMessage::Role::User && open >= 0 ? open : lines.size();
    // The neighbour above the chosen place counts, which is not the chat's last line while a reply
    // is open.
    if (place > 0 && repeats(line, lines.at(place - 1)))
        return lines.at(place - 1).id;
    lines.insert(place, line);
    publishChat(lines);
    return line.id;
}

#include "moc_ChatState.cpp"
