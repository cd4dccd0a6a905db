/*
 * Validates the NIM key and keeps the choice of model in line with what the server offers. A saved
 * key leads to validateNimCredentials(), which fetches the list of models, finds out whether the
 * key is refused, and either fills the lists or clears them. Newer validations stop older ones
 * through m_nimValidation, and a stopped one leaves the field as it is, so whoever stops it has to
 * take care of the busy mark. A server on the user's own machine works without a key.
 */
#include "App/Brain/BrainState.h"

#include "Platform/Network/Http.h"
#include "Platform/Text.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Brains/BrainTrial.h"
#include "Voice/Brains/NimModelCatalogPolicy.h"
#include "Voice/Brains/RefusedKeys.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using NimModelCatalogPolicy::isExcludedFromSelection;

namespace {

constexpr qsizetype mostPopularModels = 14;

struct Failure
{
    QString message;
    // Repeats the message unless a failure gives a shorter text for the status line.
    QString statusLine = message;
    bool isKeyRejected = false;
};

QString masked(const QString &key)
{
    // Six leading and four trailing characters are shown, so a key of ten or fewer would be
    // visible in full; it becomes dots instead.
    return Text::isLongerThan(key, 10) ? Text::first(key, 6) + u'…' + Text::last(key, 4) : u"••••"_s;
}

Failure failureOf(const HttpError &error, bool isLocal)
{
    // Anything but Refused means that no usable answer came, so there is no status to look at.
    if (error.kind != HttpError::Refused)
        return {(isLocal ? u"Can't reach local NIM (%1)"_s : u"Network error: %1"_s).arg(error.sentence)};
    const int status = error.answer.status;
    if (status == 401 || status == 403)
        return {.message = u"Rejected (%1) — check API key"_s.arg(status), .isKeyRejected = true};

    const QString code = u"HTTP %1"_s.arg(status);
    // A body that isn't UTF-8 counts as empty. Line breaks become spaces to keep the message on
    // one line: status 500 with "a\nb" gives "HTTP 500 · a b".
    const QString body = Text::fromUtf8(error.answer.body).value_or(QString()).replace(u'\n', u' ').trimmed();
    return {body.isEmpty() ? code : code + u" · "_s + Text::first(body, 80), u"NIM check failed · "_s + code};
}

QCoro::Task<Result<QByteArray, Failure>> fetchListing(QUrl url, bool isLocal, std::stop_token stop)
{
    const QString key = llmNimAPIKey.of(url.toString());
    // Without a key the cloud isn't asked at all; the failure is returned before any request.
    if (key.isEmpty() && !isLocal)
        co_return Failure{u"API key required for cloud NIM (build.nvidia.com)"_s};

    const QByteArray bearer = key.isEmpty() ? QByteArray("local") : key.toUtf8();
    const Http::Request request{.url = url,
                                .headers = {{"Authorization", "Bearer " + bearer}, {"Accept", "application/json"}},
                                .limit = isLocal ? 4s : 12s};
    const auto answer = co_await Http::send(request, stop);
    if (!answer)
        co_return failureOf(answer.error(), isLocal);
    co_return answer->body;
}

/// The cloud lists its models for any key, and refuses a wrong one only when it is asked something.
QCoro::Task<bool> refusesKey(bool isAsked, std::stop_token stop)
{
    auto brain = OrchestratorBrainScope::Snapshot::of(LLMProvider::Nim);
    brain.model = BrainService::of(LLMProvider::Nim).model.byDefault; // other models may take minutes to answer
    // The problem itself is ignored, because a timeout or a busy model says nothing about the key.
    // What counts is whether the key is listed as refused afterwards. If nothing is asked, an
    // earlier refusal still counts.
    if (isAsked && !brain.apiKey.isEmpty())
        std::ignore = co_await BrainTrial::problemOf(brain, stop);
    co_return RefusedKeys::shared().contains(BrainConfig::of(brain));
}

} // namespace

void BrainState::refreshNimKeyStatusFromStore()
{
    const QString key = llmNimAPIKey();
    const bool isLocal = isOwnMachine(llmNimBaseURL());
    m_nimKey->setHasKey(!key.isEmpty());
    // A stored key isn't OK until it has been validated. No key is fine on the user's own machine.
    m_nimKey->setIsOK(key.isEmpty() && isLocal);
    if (!key.isEmpty())
        m_nimKey->setMessage(u"Key on file · %1 — tap Validate"_s.arg(masked(key)));
    else
        m_nimKey->setMessage(isLocal ? u"Local NIM — API key optional"_s : u"Paste your NVIDIA / NGC API key below"_s);
}

void BrainState::followNimKey()
{
    connect(m_nimKey, &KeyField::saveEnded, this, [this] {
        m_nimKey->setHasKey(!llmNimAPIKey().isEmpty());
        if (llmNimAPIKey.SecretSetting::operator()().isEmpty()) {
            // The stopped validation returns without clearing the busy mark, so that is done here.
            m_nimValidation.stop();
            m_nimKey->setIsBusy(false);
            m_nimKey->setIsOK(isOwnMachine(llmNimBaseURL()));
            showStatus(u"NIM key cleared"_s);
        } else {
            // Comes before the validation, which starts at once and can fail on a bad address
            // before its first wait; its own status line must be the last.
            showStatus(u"NIM key — validating…"_s);
            validateNimCredentials(Validation::Loud, llmNimAPIKey());
        }
    });
    connect(m_nimKey, &KeyField::cleared, this, [this] {
        refreshNimKeyStatusFromStore();
        validateNimCredentials(Validation::Silent);
        showStatus(u"NIM key cleared"_s);
    });
}

void BrainState::saveAndValidateNim()
{
    // An unchanged field with a key on file is validated directly. Otherwise saving leads to
    // saveEnded, which starts the validation.
    if (m_nimKey->draft().trimmed().isEmpty() && !llmNimAPIKey().isEmpty())
        validateNimCredentials(Validation::Loud);
    else
        m_nimKey->save();
}

QCoro::Task<> BrainState::validateNimCredentials(Validation validation, QString justTyped)
{
    const std::stop_token stop = m_nimValidation.renew();
    const auto fail = [this, validation, justTyped](const Failure &failure) {
        // The rejected key goes back for correction, but not over something typed in the meantime.
        if (failure.isKeyRejected && m_nimKey->draft().isEmpty())
            m_nimKey->setDraft(justTyped);
        m_nimKey->setIsOK(false);
        m_nimKey->setMessage(failure.message);
        // Both lists are cleared, so that no models of an earlier success remain on offer.
        setNimDiscoveredModels({});
        setNimPopularModels({});
        if (validation == Validation::Loud)
            showStatus(failure.statusLine);
    };

    m_nimKey->setIsBusy(true);
    const QString baseURL = normalizeNimBaseURL(llmNimBaseURL());
    const QUrl url(baseURL + "/models"_L1, QUrl::StrictMode);
    if (!url.isValid()) {
        fail({u"Bad NIM base URL"_s});
        m_nimKey->setIsBusy(false);
        co_return;
    }

    const auto listing = co_await fetchListing(url, isOwnMachine(baseURL), stop);
    if (stop.stop_requested())
        co_return;
    // The key is put to the test only after a listing has arrived; without one the listing's error
    // is reported.
    const bool isRefused = listing && co_await refusesKey(validation == Validation::Loud, stop);
    if (stop.stop_requested())
        co_return;
    if (!listing)
        fail(listing.error());
    else if (isRefused)
        fail({.message = u"Rejected — check API key"_s, .isKeyRejected = true});
    else
        acceptNimListing(*listing, validation);

    // Probes after a failure too, so that the shown health follows. The field stays busy until the
    // probe is done.
    co_await probeBrain();
    if (!stop.stop_requested())
        m_nimKey->setIsBusy(false);
}

void BrainState::acceptNimListing(const QByteArray &body, Validation validation)
{
    // Read only now, since the user may have chosen another model during the request.
    const QString current = llmNimModel();
    const QStringList models = NimModelCatalogPolicy::parseModelIds(body);
    applyNimModelCatalog(models, current);
    const bool isOffered = !isExcludedFromSelection(current) && models.contains(current, Qt::CaseInsensitive);

    m_nimKey->setIsOK(true);
    const QString valid = u"Valid · %1 models · "_s.arg(models.size());
    // The order of the cases matters: an empty catalog leaves the model alone, and so does an
    // offered one. With three models and "x/y" chosen, the message is "Valid · 3 models · y". Only
    // then is the first popular model taken.
    if (models.isEmpty()) {
        m_nimKey->setMessage(u"Valid · /models OK (empty catalog — use custom id)"_s);
    } else if (isOffered) {
        m_nimKey->setMessage(valid + current.section(u'/', -1));
    } else if (nimPopularModels().isEmpty()) {
        m_nimKey->setMessage(valid + "none that can be used"_L1);
    } else {
        chooseNimModel(nimPopularModels().first());
        m_nimKey->setMessage(valid + "selected "_L1 + llmModelSlug().section(u'/', -1));
    }

    if (validation == Validation::Loud) {
        // The model is read again, since the steps above may have replaced it.
        showStatus(u"NIM ready · "_s + llmNimModel());
        noteActivity(u"NIM validated"_s, u"%1 popular / %2 total"_s.arg(nimPopularModels().size()).arg(models.size()));
    }
}

void BrainState::applyNimModelCatalog(const QStringList &models, const QString &current)
{
    const bool isBlocked = isExcludedFromSelection(current);
    setNimDiscoveredModels(models);
    // An excluded model is passed on as empty, so that it isn't handed to the popular list as the
    // current choice.
    setNimPopularModels(NimModelCatalogPolicy::popularModels(models, BrainService::of(LLMProvider::Nim).models,
                                                             isBlocked ? QString() : current, mostPopularModels));
    if (isBlocked && !nimPopularModels().isEmpty())
        chooseNimModel(nimPopularModels().first());
}

void BrainState::replaceBlockedNimModel()
{
    // Falls back to the default if no popular model is known.
    chooseNimModel(nimPopularModels().value(0, llmNimModel.byDefault.toString()));
}

void BrainState::chooseNimModel(const QString &model)
{
    llmNimModel.set(model);
    // Shows the model right away. The probe at the end of a validation then sets the slug and the
    // selected model from the chosen brain.
    setLlmModelSlug(model);
}
