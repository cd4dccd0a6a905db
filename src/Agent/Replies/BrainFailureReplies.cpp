#include "Agent/Replies/BrainFailureReplies.h"

#include "Platform/Text.h"
#include "Voice/Brains/BrainService.h"

using namespace Qt::StringLiterals;

static TurnAnswer failure(const QString &display)
{
    return {.display = display, .isFailure = true};
}

/// The brief is written for a brain. The user gets whole lines, without the indented details.
static QString headlines(const QString &sessions, qsizetype most)
{
    QStringList lines = sessions.split(u'\n');
    lines.removeIf([](const QString &line) { return line.startsWith(u' '); });
    const QString all = lines.join(u'\n');
    const QString opening = Text::first(all, most);
    return opening.size() == all.size() ? all : opening.left(opening.lastIndexOf(u'\n')) + u"\n- …"_s;
}

TurnAnswer RivuderoToolLoop::unconfiguredBrainReply(const ChatCompletionsClient::Brain &brain, const QString &sessions)
{
    const BrainService::Absence absence = BrainService::of(brain).absence;
    const QString &reply = absence.inChat.isEmpty() ? absence.line : absence.inChat;
    return failure(reply.contains("%1"_L1) ? reply.arg(headlines(sessions, 500))
                                           : reply + u"\n\nSessions:\n"_s + headlines(sessions, 400));
}

QString RivuderoToolLoop::unconfiguredBrainLine(const ChatCompletionsClient::Brain &brain)
{
    return BrainService::of(brain).absence.line;
}

QString RivuderoToolLoop::brainOfflineHint(const ChatCompletionsClient::Brain &brain, const QString &purpose)
{
    const BrainService::Absence absence = BrainService::of(brain).absence;
    const QString &hint = absence.hint.isEmpty() ? absence.line : absence.hint;
    return hint.contains("%1"_L1) ? hint.arg(purpose) : hint;
}

/// Servers put the status into their words, and not only there.
static std::optional<BrainService::Complaint> complaintIn(const QString &lower)
{
    using enum BrainService::Complaint;
    if (Text::containsAny(lower, {u"401", u"auth"}))
        return KeyRefused;
    if (Text::containsAny(lower, {u"404", u"not found"}))
        return UnknownModel;
    if (lower.contains("429"_L1))
        return TooOften;
    return Text::containsAny(lower, {u"timed out", u"timeout", u"http 0"}) ? std::optional(TimedOut) : std::nullopt;
}

/// With the time that the service has told, where our texts have a guess.
static TurnAnswer timed(TurnAnswer reply, const ChatCompletionsClient::ClientError &error)
{
    if (!error.wait.isEmpty()) {
        for (QString *text : {&reply.display, &reply.spoken})
            text->replace("~10s"_L1, error.wait).replace("a few seconds"_L1, error.wait);
    }
    return reply;
}

TurnAnswer RivuderoToolLoop::brainErrorReply(const ChatCompletionsClient::ClientError &error,
                                             const ChatCompletionsClient::Brain &brain)
{
    using ChatCompletionsClient::ClientError;
    if (error.kind == ClientError::OutOfRoom || error.kind == ClientError::TooLong)
        return failure(error.sentence); // which says what helps
    const BrainService service = BrainService::of(brain);
    const QString lower = error.sentence.toLower();
    const QString detail = Text::first(error.sentence, 200);
    if (Text::containsAny(lower,
                          {u"overload", u"too many requests", u"rate limit", u"servers are currently", u"503",
                           u"http 500", u"http 502"})) {
        const auto &[headline, advice] = service.overload;
        return timed(
            {.display = u"**Brain temporarily unavailable** (provider overload).\n\n%1\n\n%2"_s.arg(advice, detail),
             .spoken = headline,
             .isFailure = true},
            error);
    }

    const auto complaint = complaintIn(lower);
    TurnAnswer own = complaint && service.reply ? service.reply(*complaint, brain.model, detail) : TurnAnswer();
    if (!own.isEmpty()) {
        own.isFailure = true;
        return timed(own, error);
    }
    if (error.kind == ClientError::MissingCredentials)
        return failure(u"The brain needs a key or a sign-in. See Settings → Brain.\n\n"_s + error.sentence);
    if (error.status == 401 || error.status == 403)
        return failure(u"The brain refused the key or the sign-in. Renew it in Settings → Brain.\n\n"_s
                       + error.sentence);
    if (error.status == 404)
        return failure(u"The brain doesn't know the chosen model. Choose another in Settings → Brain.\n\n"_s
                       + error.sentence);
    const QString reply = u"Rivudero brain error: "_s + error.sentence;
    if (!lower.contains("cannot reach"_L1))
        return failure(reply);
    // A server of the user's own counts as set up although it may never have been started.
    return failure(
        reply + "\n\n"_L1
        + (service.addServer ? brainOfflineHint(brain, {})
                             : BrainService::atStart(service.name)
                   + u" doesn't answer — check the connection, or pick another brain in Settings → Brain."_s));
}
