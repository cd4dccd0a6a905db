#include "Agent/Replies/GroundedReplies.h"

#include "Agent/Loop/BegunReply.h"
#include "Agent/Loop/BrainMessages.h"
#include "Agent/Loop/BrainQuestion.h"
#include "Agent/Loop/PromptTexts.h"
#include "Agent/Loop/RivuderoToolLoop.h"
#include "Agent/Loop/SystemPrompt.h"
#include "Agent/Replies/BrainFailureReplies.h"
#include "Agent/Replies/ReplyNotes.h"
#include "Agent/Replies/ReplyTexts.h"
#include "Platform/Background.h"
#include "Platform/Text.h"
#include "Safety/SecretText.h"
#include "Safety/UntrustedContent.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/Speaking/SpeculativeTTS.h"

using namespace Qt::StringLiterals;
using namespace ReplyTexts;
using namespace RivuderoToolLoop;
using namespace std::chrono_literals;
using BrillhavenSettings::superFastMode;

namespace {

struct SingleShot
{
    QString role; ///< the prompt after the persona's name
    QString question; ///< and what leads over to the brief
    QString brief;
    qsizetype longestBrief;
    int maxTokens;
    TurnAnswer offline; ///< stands before what is to be done about it
    QString purpose;
    TurnAnswer whenEmpty;
    TurnAnswer failure; ///< stands before an error for which no cure is known
};

} // namespace

/// A brief quotes sessions, files and mail: keys get pasted into those, and others write there too.
static QCoro::Task<QString> excerpt(QString brief, qsizetype length)
{
    co_return co_await Background::ResultOf(
        [=] { return UntrustedContent::fence(u"brief"_s, Text::first(SecretText::redacted(brief), length)); });
}

static QString promptOf(const QString &role)
{
    return u"You are "_s + VessaPersonality::currentName() + role;
}

static TurnAnswer failed(TurnAnswer lead, const QString &reason)
{
    lead.display += reason;
    lead.isFailure = true;
    return lead;
}

static QCoro::Task<TurnAnswer> answer(SingleShot shot, QList<BrainMessage> prior, TurnScope scope)
{
    if (!ChatCompletionsClient::isConfigured(scope.brain))
        co_return failed(shot.offline, brainOfflineHint(scope.brain, shot.purpose));

    const QString evidence = co_await excerpt(shot.brief, shot.longestBrief);
    const ChatCompletionsClient::Request request{
        .messages = BrainMessages::opening(promptOf(shot.role), prior,
                                           {.text = u"User asked: %1%2"_s.arg(shot.question, evidence)}),
        .temperature = 0.6,
        .maxTokens = shot.maxTokens,
        .brain = scope.brain};
    const auto response = co_await ask(request, Streaming::No, scope);
    if (scope.stop.stop_requested())
        co_return {};
    if (!response) {
        if (response.error().about == BrainComplaint::Other)
            co_return failed(shot.failure, response.error().sentence);
        co_return brainErrorReply(response.error(), scope.brain);
    }
    const TurnAnswer reply = withNotes(*response, scope.brain);
    co_return reply.isEmpty() ? shot.whenEmpty : reply;
}

QCoro::Task<TurnAnswer> RivuderoToolLoop::brainstormNewProject(QString userText, QString islandContext,
                                                               QList<BrainMessage> priorMessages, TurnScope scope)
{
    return answer({.role = brainstormRole.toString(),
                   .question = u"%1\n\n%2\n"_s.arg(userText, brainstormAsk),
                   .brief = islandContext,
                   .longestBrief = 6000,
                   .maxTokens = 480,
                   .offline = {{}, u"Brain offline — can't brainstorm yet."_s},
                   .purpose = u"to pick a new project with you"_s,
                   .whenEmpty = {brainstormFallback.toString(), brainstormFallbackSpoken.toString()},
                   .failure = {u"Couldn't brainstorm: "_s, u"Brainstorm failed — try once more."_s}},
                  std::move(priorMessages), std::move(scope));
}

QCoro::Task<TurnAnswer> RivuderoToolLoop::planFromGroundTruth(QString userText, QString brief,
                                                              QList<BrainMessage> priorMessages, TurnScope scope)
{
    return answer({.role = u"%1\n%2%3"_s.arg(planRole, spokenLengthLine(), planFormat),
                   .question = u"%1\n\n%2\n\n"_s.arg(userText, planAsk),
                   .brief = brief,
                   .longestBrief = 22'000,
                   .maxTokens = superFastMode() ? 420 : 700,
                   .offline = {{}, u"Brain offline — can't plan that."_s},
                   .purpose = u"to plan from your sessions"_s,
                   .whenEmpty = {planFallback.toString(), planFallbackSpoken.toString()},
                   .failure = {u"Couldn't build a plan: "_s, u"Planning pass failed — try once more."_s}},
                  std::move(priorMessages), std::move(scope));
}

QCoro::Task<TurnAnswer> RivuderoToolLoop::fastReply(QString userText, QString liveContext,
                                                    QList<BrainMessage> priorMessages, TurnScope scope)
{
    if (!ChatCompletionsClient::isConfigured(scope.brain))
        co_return TurnAnswer{.display = unconfiguredBrainLine(scope.brain), .isFailure = true};

    const BrainService service = BrainService::of(scope.brain);
    const BrainService::Limits limits =
        superFastMode() ? service.limitsWhenFast.value_or(service.limits) : service.limits;
    QString question = "## USER\n"_L1 + userText;
    if (!liveContext.isEmpty())
        question.prepend(co_await excerpt(liveContext, limits.context) + "\n\n"_L1);
    ChatCompletionsClient::Request request{
        .messages = BrainMessages::opening(promptOf(u"%1\n\n%2"_s.arg(fastReplyRole, PromptTexts::gist)), priorMessages,
                                           {.text = question}),
        .modelOverride = superFastCloudModelOverride(scope.brain).value_or(QString()),
        .temperature = limits.temperature,
        .maxTokens = limits.maxTokens,
        .brain = scope.brain};

    if (scope.isSpoken)
        SpeculativeTTS::beginTurn();
    const BegunReply begun(scope);
    auto response = co_await ask(request, Streaming::Yes, scope);
    const bool isStreamed = bool(response);
    if (!isStreamed && !scope.stop.stop_requested()) {
        request.temperature = 0.25;
        response = co_await ask(request, Streaming::No, scope);
    }
    if (scope.stop.stop_requested())
        co_return {};
    if (!response)
        co_return begun.below(brainErrorReply(response.error(), scope.brain));
    const TurnAnswer reply = withNotes(*response, scope.brain);
    if (reply.isEmpty())
        co_return TurnAnswer{u"I'm here — what do you need?"_s};
    if (!isStreamed && scope.onDelta)
        scope.onDelta(response->content.trimmed());
    co_return reply;
}
