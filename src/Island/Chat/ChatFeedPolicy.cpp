/*
 * Works out from the chat and the state of the turn which messages are marked, and which words
 * fill the thinking bubble.
 */
#include "Island/Chat/ChatFeedPolicy.h"

#include "Agent/OrchestratorChatMessage.h"
#include "Platform/Text.h"
#include "Voice/TalkConfirmUXPolicy.h"

using Role = OrchestratorChatMessage::Role;

ChatFeedPolicy::Marks ChatFeedPolicy::marks(const QList<OrchestratorChatMessage> &chat, Turn turn)
{
    Marks marks;
    // Searches from the end. While approval is awaited, user lines of another origin than the
    // local voice are passed over.
    const auto lastUser = std::find_if(chat.crbegin(), chat.crend(), [&turn](auto &line) {
        const bool isOthers = turn.isAwaitingApproval && line.origin != ChatTurnOrigin::LocalVoice;
        return line.role == Role::User && !isOthers;
    });
    if (lastUser != chat.crend())
        marks.lastUserId = lastUser->idText();

    if (chat.isEmpty() || !turn.isBusy || turn.isAwaitingApproval)
        return marks;
    // The assistant's message is last once the reply has begun; until then the bubble stands in,
    // so the two marks never occur together.
    if (chat.constLast().role == Role::Assistant)
        marks.streamingId = chat.constLast().idText();
    else
        marks.showsThinkingBubble = true;
    return marks;
}

bool ChatFeedPolicy::isChatEllipsisOnly(QStringView text)
{
    return std::all_of(text.begin(), text.end(), [](QChar c) { return c.isSpace() || c == u'.' || c == u'…'; });
}

QString ChatFeedPolicy::thinkingText(const QString &statusHint, int phraseIndex)
{
    static constexpr QStringView phrases[] = {u"Thinking…", u"Working…", u"Checking…"};

    const QString hint = statusHint.trimmed();
    const bool isUnfit = rotatesPhrases(hint) || hint.contains(u"HTTP", Qt::CaseInsensitive)
        || hint.startsWith(u"Chat ") || TalkConfirmUXPolicy::isForbiddenTalkConfirmChrome(hint);
    // The remainder keeps the index in range: 4 gives "Working…". The cast makes a negative index
    // a large positive one first.
    return isUnfit ? phrases[size_t(phraseIndex) % std::size(phrases)].toString() : hint;
}

bool ChatFeedPolicy::rotatesPhrases(const QString &statusHint)
{
    const QString hint = statusHint.trimmed();
    return hint.isEmpty() || Text::isLongerThan(hint, 72);
}
