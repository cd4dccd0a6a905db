#include "Voice/Brains/BrainService.h"

#include "Quota/Grok/GrokQuotaFetcher.h"
#include "Settings/BrainSettings.h"
#include "Settings/ProviderAddresses.h"
#include "Voice/Credentials/CredentialFiles.h"

using namespace Qt::StringLiterals;

static void configure(BrainConfig &config, const OrchestratorBrainScope::Snapshot &)
{
    config.baseURL = ProviderAddresses::current().xAI;
    const QString file = GrokQuotaFetcher::grokHomeURL(QProcessEnvironment::systemEnvironment()) + "/auth.json"_L1;
    if (const auto signIn = GrokQuotaFetcher::parseCredentials(CredentialFiles::read(file)))
        config.bearer = signIn->accessToken;
}

static TurnAnswer reply(BrainComplaint complaint, const QString &, const QString &detail)
{
    if (complaint != BrainComplaint::KeyRefused)
        return {};
    return {u"**Grok auth failed**\n\n"
            "• Run `grok login` in a terminal\n"
            "• Settings → Brain should stay on Grok (xAI) — this is not ChatGPT\n"
            "• Then ask again\n\n"_s
                + detail,
            u"Grok login expired — run grok login."_s};
}

BrainService BrainServices::grok()
{
    return {
        .name = u"Grok"_s,
        .title = u"Grok (xAI OAuth)"_s,
        .detail = u"Uses ~/.grok OAuth (xAI) for chat and Rivudero. Run grok login once."_s,
        .badge = u"Grok"_s,
        .inPrompt = u"Grok %1 (xAI OAuth)"_s,
        .model = BrainService::ModelSetting::of<BrillhavenSettings::llmGrokModel>(),
        .models = {u"grok-4.5"_s, u"grok-4"_s, u"grok-3"_s, u"grok-3-mini"_s},
        .modelsTitle = u"Grok models"_s,
        .modelsNote = u"Uses ~/.grok OAuth (xAI)."_s,
        .configure = configure,
        .whenMissing = u"No Grok login — run `grok login`"_s,
        .missingLabel = u"no grok"_s,
        .whenOnline = u"Grok · %1 (xAI OAuth)"_s,
        .absence = {.line = u"Grok isn't signed in — run `grok login` in a terminal, or switch brain in Settings."_s,
                    .inChat = u"Grok isn't signed in. Run `grok login` — this brain is xAI, not ChatGPT."_s,
                    .hint = u"Grok isn't signed in — run `grok login`. This brain is xAI, not ChatGPT."_s,
                    .atWindow = u"Grok isn't signed in — run `grok login`, or switch brain in Settings."_s},
        .overload = {u"Grok is busy — try again in a few seconds."_s,
                     u"• Wait ~10s and ask again\n"
                     "• Run `grok login` if the xAI session expired\n"
                     "• Or pick another brain in Settings → Brain"_s},
        .reply = reply,
        .thinking = [](const QString &) { return u"Grok"_s; },
        .setup =
            BrainService::SetupCard{1, u"grok"_s, u"Grok CLI"_s, u"Use your existing Grok OAuth login, if present."_s},
    };
}
