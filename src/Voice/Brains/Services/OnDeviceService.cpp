/*
 * Builds the placeholder brain as a plain value of texts, limits and small functions. Its model
 * can't change: reading gives the same name each time, and storing drops the value. Configuring it
 * does no more than mark the config as local.
 */
#include "Voice/Brains/BrainService.h"

using namespace Qt::StringLiterals;

/// What the setting holds until a brain is chosen.
BrainService BrainServices::onDevice()
{
    // Each run of adjacent literals joins into one string, so the u before its first part and the
    // _s after its last cover the whole.
    return {
        .name = u"the on-device model"_s,
        .title = u"No brain yet"_s,
        .model = {.read = [] { return u"apple-foundation"_s; }, .store = [](const QString &) {}},
        .models = {u"apple-foundation"_s},
        .transport = BrainConfig::OnDevice,
        .configure = [](BrainConfig &config, const OrchestratorBrainScope::Snapshot &) { config.isLocal = true; },
        .absence = {.line = u"No brain is chosen yet. Pick one in Settings → Brain."_s,
                    .inChat =
                        u"No brain is chosen yet. Pick one in Settings → Brain.\n\n"
                        "These need none: \"remind me tomorrow at 9 to stretch\", \"set a timer for 10 minutes\", "
                        "\"note: …\", \"git status\" and \"flights from Seattle to Denver\". "
                        "Neither does dictation, once its recognizer is installed: hold {type} and speak."_s},
        .thinking = [](const QString &) { return u"Thinking on-device"_s; },
        .limits = {.pageTokens = 420,
                   .sessionTokens = 280,
                   .pageTemperature = 0.1,
                   .context = 1600,
                   .maxTokens = 96,
                   .temperature = 0.25},
    };
}
