#include "Agent/Replies/BrainFailureReplies.h"

#include "Platform/Text.h"
#include "Settings/HotkeySettings.h"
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
    const QString reply = BrillhavenSettings::withHotkeys(absence.inChat.isEmpty() ? absence.line : absence.inChat);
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

/// What the user can do, where the service has nothing of its own to say.
static QString adviceOn(BrainComplaint complaint, const QString &wait, const BrainService &service)
{
    const QString name = BrainService::atStart(service.name);
    const QString again = wait.isEmpty() ? u"Ask again later"_s : u"Ask again in "_s + wait;
    switch (complaint) {
    case BrainComplaint::KeyRefused:
        return u"%1 refused the key or the sign-in. Renew it in Settings → Brain."_s.arg(name);
    case BrainComplaint::UsedUp:
        return u"Your account at %1 has used up its credit or its limit. %2, add to it there, or pick another brain in Settings → Brain."_s
            .arg(service.name, again);
    case BrainComplaint::Forbidden:
        return u"%1 doesn't allow this to your account, for the reason below. Another model or brain in Settings → Brain may do."_s
            .arg(name);
    case BrainComplaint::UnknownModel:
        return service.addServer
            ? u"%1 doesn't know the chosen model, or the address is wrong. Check both in Settings → Brain."_s.arg(name)
            : u"%1 doesn't know the chosen model. Choose another in Settings → Brain."_s.arg(name);
    case BrainComplaint::TooLarge:
        return u"That was too much for %1 at once. Ask with fewer or smaller files and pictures."_s.arg(service.name);
    case BrainComplaint::TooOften:
        return u"%1 takes no more questions for now. %2, or pick another brain in Settings → Brain."_s.arg(name, again);
    case BrainComplaint::TimedOut:
        return u"%1 took too long to answer. Ask again, or pick another brain in Settings → Brain."_s.arg(name);
    case BrainComplaint::WebPage:
        return service.addServer
            ? u"Something else answers in place of %1. Check its address in Settings → Brain, and whether your network wants you to sign in."_s
                  .arg(service.name)
            : u"Something else answers in place of %1: a proxy, a firewall, or a network that wants you to sign in. Open a web page in your browser to see."_s
                  .arg(service.name);
    case BrainComplaint::Unreachable:
    case BrainComplaint::Overloaded:
    case BrainComplaint::Other: break;
    }
    return {};
}

/// Puts the waiting time that the service has told in the place of a reply's guess.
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
    const BrainService service = BrainService::of(ChatCompletionsClient::config(brain));
    const QString detail = Text::first(error.sentence, 200);
    if (error.about == BrainComplaint::Overloaded) {
        const auto &[headline, advice] = service.overload;
        return timed(
            {.display = u"**Brain temporarily unavailable** (provider overload).\n\n%1\n\n%2"_s.arg(advice, detail),
             .spoken = headline,
             .isFailure = true},
            error);
    }

    const bool isAboutKey = error.about == BrainComplaint::Forbidden && service.forbidsWrongKeys;
    const BrainComplaint complaint = isAboutKey ? BrainComplaint::KeyRefused : error.about;
    TurnAnswer own = service.reply ? service.reply(complaint, brain.model, detail) : TurnAnswer();
    if (!own.isEmpty()) {
        own.isFailure = true;
        return timed(own, error);
    }
    if (error.kind == ClientError::MissingCredentials)
        return failure(u"The brain needs a key or a sign-in. See Settings → Brain.\n\n"_s + error.sentence);
    if (const QString advice = adviceOn(complaint, error.wait, service); !advice.isEmpty())
        return failure(advice + u"\n\n"_s + error.sentence);
    const QString reply = u"The answer failed: "_s + error.sentence;
    if (error.about != BrainComplaint::Unreachable)
        return failure(reply);
    // A server of the user's own counts as set up although it may never have been started.
    return failure(
        reply + "\n\n"_L1
        + (service.addServer ? brainOfflineHint(brain, {})
                             : BrainService::atStart(service.name)
                   + u" doesn't answer — check the connection, or pick another brain in Settings → Brain."_s));
}
