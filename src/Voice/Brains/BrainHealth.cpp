/*
 * Finds out whether a brain can be asked, and words the result for the user as a detail line and a
 * short footer label. The probe reads the configuration, lets the on-device model report its own
 * availability, and otherwise goes by the proof that the service's record names: a credential, an
 * earlier answer, or the server's list of models. The shared RefusedKeys and RecentAnswers are
 * only read here. A refused key is reported as such even where an earlier answer or a fetched list
 * would speak for the service.
 */
#include "Voice/Brains/ChatCompletionsClient.h"

#include "Platform/Background.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/AppleFoundationLLMClient.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Brains/BrainTraits.h"
#include "Voice/Brains/HudBrainPolicy.h"
#include "Voice/Brains/NimModelCatalogPolicy.h"
#include "Voice/Brains/ProviderCLIModelCatalog.h"
#include "Voice/Brains/RecentAnswers.h"
#include "Voice/Brains/RefusedKeys.h"

using namespace ChatCompletionsClient;
using namespace Qt::StringLiterals;

static Health online(const BrainConfig &brain, const QString &detail, const QString &footerLabel = {})
{
    return {true, brain.isLocal, brain.model, detail,
            footerLabel.isEmpty() ? HudBrainPolicy::shortModelName(brain.model) : footerLabel};
}

static Health offline(const BrainConfig &brain, const QString &detail, const QString &footerLabel)
{
    return {false, brain.isLocal, brain.model, detail, footerLabel};
}

// The sixth member, set here, is also set for an untested key; `offline` leaves it at its default.
static Health refused(const BrainConfig &brain)
{
    return {false,
            brain.isLocal,
            brain.model,
            u"The key or sign-in was refused — renew it in Settings → Brain"_s,
            u"key refused"_s,
            true};
}

// Sends nothing: a credential counts as proof until RefusedKeys holds this brain. An empty one is
// looked for first, so that it is reported as missing and not as refused.
static Health credentialHealth(const BrainConfig &brain, const BrainService &service)
{
    if (brain.bearer.isEmpty())
        return offline(brain, service.whenMissing, service.missingLabel);
    return RefusedKeys::shared().contains(brain) ? refused(brain) : online(brain, service.whenOnline.arg(brain.model));
}

static Health answerHealth(const BrainConfig &brain, const BrainService &service)
{
    if (brain.bearer.isEmpty())
        return offline(brain, service.whenMissing, service.missingLabel);
    // This comes before the look at the recent answers: a key that once worked and was then
    // refused must show as refused.
    if (RefusedKeys::shared().contains(brain))
        return refused(brain);
    if (RecentAnswers::has(brain))
        return online(brain, service.whenOnline.arg(brain.model), service.badge.toLower());
    // The seventh member tells this state from a refused key, which has the sixth set as well.
    return {
        false,         brain.isLocal, brain.model, service.keyName + u" found — not tested · use Test in Settings"_s,
        u"untested"_s, true,          true};
}

static Health onDeviceHealth(const BrainConfig &brain)
{
    const auto model = AppleFoundationLLMClient::availability();
    return model.available ? online(brain, model.message, u"apple"_s) : offline(brain, model.message, u"ai off"_s);
}

static QString silentLine(const BrainConfig &brain, const BrainService &service)
{
    // A service with its own text gets the model filled in; the general sentence names the service
    // and the address instead.
    return service.whenSilent.isEmpty()
        ? u"%1 doesn't answer at %2 — check the connection and the address"_s.arg(
              BrainService::atStart(service.name), HudBrainPolicy::shownAddress(brain.baseURL))
        : service.whenSilent.arg(brain.model);
}

// Takes its arguments by value, since they must last across the wait for the server, and since
// `brain.model` may be replaced below. Each failure that has its own cause is answered before the
// general line about a silent server.
static QCoro::Task<Health> serverHealth(BrainConfig brain, BrainService service, std::stop_token stop)
{
    const QString offLabel = service.missingLabel;
    if (const QString missing = brain.missingCredential(); !missing.isEmpty())
        co_return offline(brain, missing, offLabel);

    // A server on the user's machine gets 2 seconds to answer, any other 6.
    const auto models =
        co_await ProviderCLIModelCatalog::listing(brain, std::chrono::seconds(brain.isLocal ? 2 : 6), stop);
    if (!models && models.error().kind == ClientError::BadURL) {
        // a well-formed one may still be barred by a proxy
        const bool isAddress = !QUrl(brain.baseURL).host().isEmpty();
        const QString bad = u"Bad %1 URL: %2"_s.arg(service.name, HudBrainPolicy::shownAddress(brain.baseURL));
        co_return offline(brain, isAddress ? models.error().sentence : bad, offLabel);
    }
    if (!models && models.error().kind == ClientError::MissingCredentials)
        co_return offline(brain, u"Check the API key — "_s + models.error().sentence, offLabel);
    if (!models && models.error().kind == ClientError::Refused) // the server may still be loading its model
        co_return offline(
            brain,
            u"%1 lists no models — %2"_s.arg(HudBrainPolicy::shownAddress(brain.baseURL), models.error().sentence),
            offLabel);
    if (!models)
        co_return offline(brain, silentLine(brain, service), offLabel);
    // A list alone doesn't clear the key: some services list their models even with a key that
    // they refuse for questions.
    if (RefusedKeys::shared().contains(brain))
        co_return refused(brain);

    const QString onlineLine = BrainService::atStart(service.name) + u" online"_s;
    // Compared by `isSameModel`, so "llama3" is found in a list that offers "llama3:latest".
    const bool isOffered = std::ranges::any_of(
        *models, [&brain](const QString &model) { return BrainTraits::isSameModel(model, brain.model); });
    // As long as the user has chosen no local model, the first listed one that isn't just for
    // search is taken. It is stored with `setFound`, and the copy of the brain is changed too, so
    // that the line and the footer name the model that was taken.
    if (!isOffered && brain.provider == LLMProvider::Local && !BrillhavenSettings::llmLocalModel.isChosen()) {
        const auto usable = std::ranges::find_if_not(*models, NimModelCatalogPolicy::isForSearchOnly);
        if (usable != models->cend()) {
            BrillhavenSettings::llmLocalModel.setFound(*usable);
            brain.model = *usable;
            co_return online(brain, onlineLine + u" · "_s + brain.model);
        }
    }
    // Only a list with entries speaks against the model. An empty one falls through to the next
    // case, which reports the server as online but with a reservation.
    if (!isOffered && !models->isEmpty()) {
        co_return offline(
            brain,
            u"The server at %1 has no model “%2” — choose one of its %3 in Settings → Brain"_s.arg(
                HudBrainPolicy::shownAddress(brain.baseURL), brain.model, QString::number(models->size())),
            u"no model"_s);
    }
    if (!isOffered)
        co_return online(brain,
                         u"%1 at %2 — model “%3” may not be loaded"_s.arg(
                             onlineLine, HudBrainPolicy::shownAddress(brain.baseURL), brain.model));
    co_return online(brain, onlineLine + u" · "_s + brain.model);
}

QCoro::Task<Health> ChatCompletionsClient::probe(std::stop_token stop, Brain brain)
{
    // The probe recurs, so the files of the credentials are read on another thread.
    const BrainConfig found = co_await Background::ResultOf([brain] { return config(brain); });
    // The reading of the files takes no stop token, so a stop in the meantime is noticed only
    // here, before any server is asked.
    if (stop.stop_requested())
        co_return Health();
    // Settled before the service's record is fetched, since this transport has neither a key nor a
    // server to check.
    if (found.transport == BrainConfig::OnDevice)
        co_return onDeviceHealth(found);
    const BrainService service = BrainService::of(found);
    switch (service.proof) {
    case BrainService::Proof::Credential: co_return credentialHealth(found, service);
    case BrainService::Proof::Answer: co_return answerHealth(found, service);
    case BrainService::Proof::Listing: break;
    }
    co_return co_await serverHealth(found, service, stop);
}

// A server that fails and one that has no usable model look the same to the caller: both give an
// empty list.
QCoro::Task<QStringList> ChatCompletionsClient::listLocalModels(std::stop_token stop)
{
    const BrainConfig brain = config(Brain::of(LLMProvider::Local));
    const auto listed = co_await ProviderCLIModelCatalog::listing(brain, std::chrono::seconds(3), stop);
    QStringList models = listed ? *listed : QStringList();
    models.removeIf(NimModelCatalogPolicy::isForSearchOnly);
    co_return models;
}
