/*
 * Gathers what the app has to tell a screen reader and announces it in bundles. Confirmations,
 * prompts, urgent mail, dictation failures, replies and status lines all end in `say`, which waits
 * 200 ms and then emits one signal with the joined text in `m_latest`. Replies are found by the id
 * of the last message told. Status lines wait until they rest and give way to a reply or a
 * question.
 */
#include "Notch/Controls/Announcements.h"

#include "App/Companion/Hud/CompanionHudController.h"
#include "Dictation/DictationController.h"
#include "Notch/AppForQml.h"
#include "Notch/Chat/ChatFeed.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

Announcements::Announcements() : m_app(*AppForQml::state)
{
    const ChatState *chat = m_app.chat();
    // Messages that are there at the start count as told, so an old chat isn't read out.
    if (!chat->orchestratorChat().isEmpty())
        m_lastTold = chat->orchestratorChat().constLast().id;
    connect(chat, &ChatState::orchestratorChatChanged, this, &Announcements::tellReplies);
    connect(chat, &ChatState::isChatBusyChanged, this, &Announcements::tellReplies);
    connect(chat, &ChatState::islandConfirmChanged, this, [this, chat] {
        // Without a card the remembered id stays, so a question that vanishes and returns with the
        // same id isn't told twice.
        const auto &card = chat->islandConfirm();
        // a question that is only shown anew would cut off the reply
        if (card && std::exchange(m_toldCall, card->id) != card->id)
            tellCall();
    });
    connect(chat, &ChatState::chatInlinePromptChanged, this, [this, chat] {
        if (const auto &prompt = chat->chatInlinePrompt())
            say(prompt->title + u'\n' + prompt->detail);
    });

    const MailState *mail = m_app.mail();
    connect(mail, &MailState::emailUrgentBannerChanged, this, [this, mail] { say(mail->emailUrgentBanner()); });
    connect(&DictationController::shared(), &DictationController::failed, this, &Announcements::say);
    connect(m_app.activity(), &ActivityState::statusMessageChanged, this, &Announcements::tellStatus);
}

void Announcements::say(const QString &text)
{
    if (text.isEmpty() || m_gathered.contains(text))
        return;
    m_gathered << text;
    // The wait that is running takes this text along. Of two texts 50 ms apart, both are announced
    // 200 ms after the first.
    if (m_telling.isWaiting())
        return;
    m_telling.start(*Platform::current().clock, 200ms, [this] {
        m_latest = std::exchange(m_gathered, {}).join(u'\n');
        Q_EMIT announced();
    });
}

void Announcements::tellCall()
{
    if (const auto &card = m_app.chat()->islandConfirm())
        say(u"%1 %2"_s.arg(card->question, card->detail.isEmpty() ? card->reason : Text::clipped(card->detail, 4000)));
}

void Announcements::tellReplies()
{
    const ChatState &chat = *m_app.chat();
    const QList<OrchestratorChatMessage> &lines = chat.orchestratorChat();
    // `m_lastTold` stays as it is while a reply streams in, so the finished message is still ahead
    // of it at the next call.
    if (chat.streamingAssistantId() || lines.isEmpty()) // a reply is told when it is complete
        return;
    const auto told = std::ranges::find(lines, m_lastTold, &OrchestratorChatMessage::id);
    // Moves on even past lines that are skipped below, so they aren't looked at again.
    m_lastTold = lines.constLast().id;
    // If 3 of 5 messages were told, the last two follow. If the last one told is no longer in the
    // list, all lines count as new.
    for (auto line = told == lines.end() ? lines.begin() : told + 1; line != lines.end(); ++line) {
        const bool isHeardAnyway =
            line->origin == ChatTurnOrigin::LocalVoice && m_app.presentation()->spokenRepliesEnabled();
        if (line->role == OrchestratorChatMessage::Role::User || isHeardAnyway)
            continue;
        say(ChatFeed::spoken(*line));
        m_repliedAt = Platform::current().clock->elapsed();
        // After several replies at once the question is still said once, as `say` drops a text
        // that is already waiting.
        tellCall(); // again, since the reply has just cut it off
    }
}

/// Tells the status line once it rests: while the user types a name, it changes with each key.
void Announcements::tellStatus()
{
    const QString status = m_app.activity()->statusMessage();
    // A signal with the same status doesn't start the wait.
    if (std::exchange(m_status, status) != status)
        m_resting.start(*Platform::current().clock, 700ms, [this] { tellRestingStatus(); });
}

void Announcements::tellRestingStatus()
{
    const bool isSeen = m_app.island()->isExpanded() || m_app.companion()->hud()->isExpanded();
    // While a reply is being read, steps and "Answered" would cut it off.
    const bool isReading = m_app.chat()->isChatBusy() || m_app.chat()->islandConfirm()
        || (m_repliedAt && Platform::current().clock->elapsed() - *m_repliedAt < 10s);
    // A status that rests at the wrong moment is dropped, not kept for later.
    if (isSeen && !isReading)
        say(m_status);
}

#include "moc_Announcements.cpp"
