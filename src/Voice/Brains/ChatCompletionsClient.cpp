/*
 * Takes a question from the choice of a brain to an answer or a typed error. `chatBody` settles
 * the configuration and the credential, fits the request to what is known of the brain, and asks
 * either directly or by way of the ChatGPT sign-in. Two loops are nested: the inner one repeats an
 * unchanged request after passing failures, the outer one fits the request anew after a refusal
 * that taught something. What the loops learn is kept outside them, in `BrainTraits`,
 * `RefusedKeys` and `RecentAnswers`, so later questions profit from it.
 */
#include "Voice/Brains/ChatCompletionsClient.h"

#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Voice/Brains/AppleFoundationLLMClient.h"
#include "Voice/Brains/BrainAttempt.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Brains/BrainTraits.h"
#include "Voice/Brains/HudBrainPolicy.h"
#include "Voice/Brains/RecentAnswers.h"
#include "Voice/Brains/PromptFitPolicy.h"
#include "Voice/Brains/RefusedKeys.h"
#include "Voice/Credentials/APIKeyStore.h"

#include <QLocale>

using namespace ChatCompletionsClient;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// How often a question is asked anew because a refusal has taught something, such as that the brain takes no tools.
constexpr int mostLessons = 6;

/// Only the last question counts: pictures of an earlier one have had their answer.
static bool asksAboutPictures(const Request &request)
{
    // Searches from the end, so messages of other roles that follow the question are passed over.
    // Without a user message there is nothing to be blind to.
    const auto question =
        std::find_if(request.messages.crbegin(), request.messages.crend(),
                     [](const BrainMessage &message) { return message.role == BrainMessage::Role::User; });
    return question != request.messages.crend() && !question->images.isEmpty();
}

static ClientError tooLong(const BrainConfig &brain, int window)
{
    // Both values go into a single `arg` call, so a "%2" within a model's name is not taken for a
    // placeholder.
    return {
        ClientError::TooLong,
        u"%1 can take only %2 tokens at once, which is too few for this question. Start its server with a context of 8192 or more, or choose another brain in Settings → Brain."_s
            .arg(brain.model, QLocale::c().toString(window))};
}

/// Remembers what an answer shows of the key that was sent, which needn't be that of the chosen brain.
static void noteWhatItShows(const BrainConfig &brain, const BrainAttempt::Outcome &outcome)
{
    // An answer is noted as 200 and a failure with its own status, which stays 0 if no status
    // came. Only a refusal removes the brain from the recent answers; a timeout or a lost network
    // says nothing about the key.
    RefusedKeys::shared().note(brain, outcome ? 200 : outcome.error().error.status);
    if (outcome)
        RecentAnswers::note(brain);
    else if (outcome.error().error.kind == ClientError::Refused)
        RecentAnswers::forget(brain);
}

static QCoro::Task<BrainAttempt::Outcome> askWithRetries(BrainConfig brain, Request request, std::stop_token stop)
{
    // `retryDelay` sees how many retries there have been and ends the loop by giving no delay.
    // Success ends it in the same way. A delay of zero means asking again at once.
    for (int retries = 0;; ++retries) {
        const auto outcome = co_await BrainAttempt::run(brain, request, stop);
        // An attempt that was stopped proves nothing about the key, so it leaves no trace.
        if (!stop.stop_requested())
            noteWhatItShows(brain, outcome);
        const auto delay = outcome ? std::nullopt : BrainFailurePolicy::retryDelay(outcome.error(), retries);
        if (!delay)
            co_return outcome;
        if (*delay > 0ms)
            co_await Platform::current().clock->sleep(*delay, stop);
    }
}

// Goes through up to three stages: the current sign-in, a forcibly renewed one after a 401, and
// the user's Platform key if Codex is busy. Each stage has its own round of retries.
static QCoro::Task<BrainAttempt::Outcome> askSubscription(BrainConfig brain, Request request, std::stop_token stop)
{
    brain = co_await withFreshSignIn(brain, stop);
    auto outcome = co_await askWithRetries(brain, request, stop);

    // A token can be withdrawn before it expires.
    if (!outcome && outcome.error().error.status == 401) {
        const auto token = co_await APIKeyStore::oauthAccessToken(APIKeyStore::Refresh::Forced, stop);
        if (stop.stop_requested())
            co_return BrainFailurePolicy::cancelled();
        // The same token would only be refused again, so a second round needs a different one.
        if (token && *token != brain.bearer)
            outcome = co_await askWithRetries(BrainConfig::subscription(brain.model), request, stop);
    }
    // The spare key is for a busy service only. Other failures, such as a refused sign-in, are
    // returned as they are, so the user learns of them.
    if (outcome || outcome.error().cause != BrainFailure::Busy || !APIKeyStore::openAIAPIKey())
        co_return outcome;

    log(u"[Brain] Codex is down; asking with the Platform key");
    // The spare brain has a fixed model, not the chosen one. `standIn` carries its name to the
    // caller, who could not tell otherwise.
    const BrainConfig other = BrainConfig::openAIPlatform(u"gpt-4o-mini"_s);
    const auto spare = co_await askWithRetries(other, request, stop);
    if (spare) {
        Response response = *spare;
        response.standIn = other.model;
        co_return response;
    }
    // After a stop the outcome of the spare attempt is returned, so that a cancelled question
    // isn't reported as a failure of Codex.
    if (stop.stop_requested())
        co_return spare;
    // The failure told is that of Codex, which the user has asked; with the reason why the Platform key didn't help.
    BrainFailure failure = outcome.error();
    if (BrainService::of(LLMProvider::OpenAI).refusesKeyBy(spare.error().error.status))
        failure.error.sentence += u" · OpenAI refused your Platform key"_s;
    co_return failure;
}

// Each `co_await` gives the user time to stop, hence the checks after them. The order matters: the
// credential is checked before any question is sent, and the server is asked for its traits before
// the request is fitted to them.
QCoro::Task<ChatResult> ChatCompletionsClient::chatBody(Request request, std::stop_token stop)
{
    BrainConfig brain = co_await BrainConfig::freshOf(request.brain, request.modelOverride);
    if (stop.stop_requested())
        co_return BrainFailurePolicy::cancelled().error;
    // The on-device model needs no credential, and takes the request unfitted and without the
    // loops below.
    if (brain.transport == BrainConfig::OnDevice)
        co_return co_await AppleFoundationLLMClient::chat(request);
    if (const QString missing = brain.missingCredential(); !missing.isEmpty())
        co_return ClientError{ClientError::MissingCredentials, u"No LLM auth. %1."_s.arg(missing)};

    co_await BrainTraits::askServer(brain, stop);
    if (stop.stop_requested())
        co_return BrainFailurePolicy::cancelled().error;
    const auto ask = brain.transport == BrainConfig::Subscription ? askSubscription : askWithRetries;
    // Each round starts from the original request, not from the last fitted one, so cuts don't
    // pile up when a lesson changes what fits.
    for (int lessons = 0;; ++lessons) {
        // A copy, though `of` gives a reference: `isBlind` below must be judged by what was known
        // when the request was fitted, even if another question changes the traits during the
        // wait.
        const BrainTraits traits = BrainTraits::of(brain);
        const auto fitted = PromptFitPolicy::fitted(request, traits);
        if (!fitted)
            co_return tooLong(brain, traits.window);
        brain.manners = traits.manners;
        const auto outcome = co_await ask(brain, *fitted, stop);
        if (outcome) {
            Response response = *outcome;
            response.hasReadAll = PromptFitPolicy::isWhole(*fitted);
            response.cutResults = PromptFitPolicy::cutResults(*fitted);
            // `seesPictures` is optional, and only a known "no" makes the answer blind. While it
            // is unknown, the pictures don't count as unseen.
            response.isBlind = traits.seesPictures == false && asksAboutPictures(request);
            co_return response;
        }
        // `forgetGuessedModel` clears the setting as a side effect, so it must run only after the
        // complaint about the model has been checked.
        if (outcome.error().error.about == BrainComplaint::UnknownModel
            && HudBrainPolicy::forgetGuessedModel(brain.model)) {
            co_await probe(stop, Brain::forHud()); // finds a model that the server has
            request.brain = Brain::forHud();
            // Starts over only with a different model, since the same one would be unknown again.
            // Otherwise the refusal is handled like any other below.
            if (request.brain.model != brain.model && !stop.stop_requested())
                co_return co_await chatBody(request, stop);
        }
        // `learnFrom` comes last because it may change the shared traits, which would be wrong
        // after a stop. With six lessons there are at most seven rounds, each with its own
        // retries.
        const bool canAskOtherwise = lessons < mostLessons && !stop.stop_requested()
            && BrainTraits::of(brain).learnFrom(outcome.error(), *fitted);
        if (!canAskOtherwise)
            co_return outcome.error().error;
    }
}

static ClientError unreachable(const QString &sentence)
{
    return {.kind = ClientError::Transport, .sentence = sentence, .about = BrainComplaint::Unreachable};
}

// Keeps apart what callers treat differently: a refusal keeps its status, by which a refused key
// is recognised, and unreachable hosts and timeouts get a complaint of their own. The two kinds
// that only break become a plain transport error with their own sentence.
ClientError ChatCompletionsClient::mapTransportError(const HttpError &error)
{
    switch (error.kind) {
    case HttpError::Unreachable: return unreachable(u"Cannot reach LLM host."_s);
    case HttpError::Disconnected: return unreachable(u"Network unavailable."_s);
    case HttpError::TimedOut:
        return {
            .kind = ClientError::Transport, .sentence = u"The request timed out."_s, .about = BrainComplaint::TimedOut};
    case HttpError::Unsendable: return {ClientError::BadURL, error.sentence};
    case HttpError::Cancelled: return {ClientError::Cancelled, error.sentence};
    case HttpError::Refused: return {ClientError::Refused, error.sentence, error.answer.status};
    case HttpError::Untrusted:
    case HttpError::Oversized: break;
    }
    return {ClientError::Transport, error.sentence};
}

BrainConfig ChatCompletionsClient::config(const Brain &brain)
{
    return BrainConfig::of(brain);
}

bool ChatCompletionsClient::isConfigured(const Brain &brain)
{
    // An on-device brain has neither address nor key, so its availability decides. Any other needs
    // both an address and whatever credential it requires; a server that is down still counts as
    // configured.
    const BrainConfig found = config(brain);
    if (found.transport == BrainConfig::OnDevice)
        return AppleFoundationLLMClient::availability().available;
    return !found.baseURL.isEmpty() && found.missingCredential().isEmpty();
}

void ChatCompletionsClient::warmConnection(const Brain &brain)
{
    const BrainConfig found = config(brain);
    if (found.transport == BrainConfig::OnDevice || !found.missingCredential().isEmpty())
        return;
    // The task is dropped without being awaited, as a QCoro task starts at once and runs on
    // without its handle. The empty stop token means that nobody can cancel it, so the limit of 4
    // seconds ends it.
    const Http::Request request{.url = found.request(u"/models", {}).url, .method = Http::Head, .limit = 4s};
    std::ignore = Http::send(request, {}); // whatever the server says, the connection stays
}
