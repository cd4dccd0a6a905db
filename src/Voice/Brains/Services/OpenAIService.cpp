/*
 * Describes two services that reach OpenAI's models, a general one and one for the Codex sign-in,
 * as values of texts and functions. The second is a copy of the first with a few texts changed, so
 * both share the model setting, the list of models and the configuring function. A helper turns a
 * model's name into the word shown while it thinks.
 */
#include "Voice/Brains/BrainService.h"

#include "Platform/Text.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/CloudModelSetting.h"

using namespace Qt::StringLiterals;

// Takes the first marker in the table that occurs anywhere in the name, whatever its case:
// gpt-5.6-sol gives Sol, while gpt-4o holds none of them and ends at Thinking. A marker needs no
// word boundary, so a short new one may also match inside longer names.
static QString thinking(const QString &model)
{
    static constexpr std::pair<QStringView, QStringView> markers[] = {
        {u"spark", u"Spark"}, {u"sol", u"Sol"},     {u"luna", u"Luna"}, {u"terra", u"Terra"},
        {u"qwen", u"Qwen"},   {u"apple", u"Apple"}, {u"llama", u"NIM"}, {u"nemotron", u"NIM"},
    };
    for (const auto &[marker, label] : markers) {
        if (model.contains(marker, Qt::CaseInsensitive))
            return label.toString();
    }
    return u"Thinking"_s;
}

BrainService BrainServices::openAI()
{
    // The configure function replaces the whole config with one built for its model, so of what
    // the config held before, only the model is passed on.
    return {
        .name = u"OpenAI"_s,
        .title = u"OpenAI cloud"_s,
        .detail = u"GPT-5.6 Sol / Codex Spark via ChatGPT login, or Platform API key for gpt-4o*."_s,
        .badge = u"OpenAI"_s,
        .model = BrainService::ModelSetting::of<BrillhavenSettings::llmCloudModel>(),
        .models = {u"gpt-5.6-luna"_s, u"gpt-5.6-sol"_s, u"gpt-5.6-terra"_s, u"gpt-5.5"_s, u"gpt-4o-mini"_s,
                   u"gpt-4o"_s},
        .modelsTitle = u"OpenAI / Codex models"_s,
        .modelsNote = u"Sol & Spark use ChatGPT/Codex login. Priority processing speeds Sol/Luna (more quota). "
                      "Super Fast turbo uses Spark. Platform key still for Realtime/TTS + gpt-4o*."_s,
        .configure = [](BrainConfig &config,
                        const OrchestratorBrainScope::Snapshot &) { config = BrainConfig::openAI(config.model); },
        .whenMissing = u"No OpenAI key — set API key or sign in for cloud brain"_s,
        .missingLabel = u"no key"_s,
        .whenOnline = u"OpenAI ready · %1"_s,
        .absence = {.line = u"Hey — I need OpenAI auth in Settings to talk, boss."_s,
                    .inChat =
                        u"I can only peek at sessions without a cloud key. Live snapshot:\n%1\nAdd OpenAI auth or "
                        "switch Settings → Brain to Local LLM."_s,
                    .hint = u"Need OpenAI / local LLM in Settings %1."_s,
                    .atWindow = u"Need OpenAI auth in Settings to read this %1."_s},
        .overload = {u"OpenAI is overloaded right now — try again in a few seconds."_s,
                     u"• Wait ~10s and ask again\n• Settings → Brain → Local LLM"_s},
        .thinking = thinking,
        .setup = BrainService::SetupCard{2, u"codex"_s, u"Codex CLI"_s,
                                         u"Use your existing ChatGPT/Codex OAuth login, if present."_s},
    };
}

BrainService BrainServices::subscription()
{
    // Whatever isn't set again below stays as openAI() has it, so a change there shows up here as
    // well.
    BrainService service = openAI();
    service.name = u"Codex"_s;
    service.whenMissing = u"No Codex login — Sign in with ChatGPT for Sol/Spark"_s;
    service.missingLabel = u"no oauth"_s;
    service.whenOnline = u"Codex OAuth · %1"_s;
    service.overload.headline = u"ChatGPT is overloaded right now — try again in a few seconds."_s;
    // Appended, not assigned: the two lines of advice from openAI() stay, and the leading line
    // break makes this the third.
    service.overload.advice += u"\n• Or add a Platform `sk-…` key — Brillhaven will auto-fallback when Codex is down"_s;
    return service;
}
