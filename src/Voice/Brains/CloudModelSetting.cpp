/*
 * Reads the chosen cloud model, after two migrations have replaced outdated choices in the stored
 * settings. They run on each read, so reading can write; markers in the settings record what has
 * been done. Whether the user is signed in to ChatGPT decides both the replacements and the
 * default.
 */
#include "Voice/Brains/CloudModelSetting.h"

#include "Platform/Log.h"
#include "Platform/Text.h"
#include "Voice/Credentials/APIKeyStore.h"

using namespace Qt::StringLiterals;

namespace BrillhavenSettings {

static constexpr auto subscriptionModel = "gpt-5.6-sol"_L1;

static bool isSignedInToChatGPT()
{
    return APIKeyStore::oauthAccessToken().has_value();
}

static QString storedCloudModel()
{
    // Reads through the base type, because calling `llmCloudModel()` would start the migrations
    // again and never end.
    return TextSetting{llmCloudModel.key}().trimmed().toLower();
}

static void migrateLegacyCloudModelIfNeeded()
{
    constexpr QStringView marker = u"brillhaven.migratedCloudModelToCodexV1";
    if (liveStore().value(marker))
        return;
    // Set before the sign-in is checked, so this step has one chance: whoever signs in later keeps
    // the stored model.
    persist(true, marker);
    if (!isSignedInToChatGPT())
        return;
    const QString model = storedCloudModel();
    // For example, a stored "GPT-4o-mini" is lowered to "gpt-4o-mini", begins with "gpt-4o" and is
    // replaced.
    if (model.isEmpty() || Text::startsWithAny(model, {u"gpt-4o", u"gpt-4.1", u"o4-"}))
        llmCloudModel.set(subscriptionModel);
}

/// Runs even if its marker is set: the user may have chosen the retired model again.
static void migrateRetiredSparkModelIfNeeded()
{
    constexpr QStringView marker = u"brillhaven.migratedSparkToSolV1";
    const QString model = storedCloudModel();
    if (!model.contains("spark"_L1)) {
        // A user with only a Platform key keeps the model, and the marker stays unset.
        if (!liveStore().value(marker))
            persist(true, marker);
    } else if (isSignedInToChatGPT() || !APIKeyStore::openAIAPIKey()) {
        llmCloudModel.set(subscriptionModel);
        persist(true, marker);
        log(u"[Brain] migrated retired model %1 → %2 (ChatGPT Codex)"_s.arg(model, subscriptionModel));
    }
}

QString CloudModelSetting::operator()() const
{
    migrateLegacyCloudModelIfNeeded();
    migrateRetiredSparkModelIfNeeded();
    if (const QString model = TextSetting{key}(); !model.isEmpty())
        return model;
    // This default is not stored, so it follows the sign-in from one read to the next.
    return isSignedInToChatGPT() ? u"gpt-5.6-luna"_s : byDefault.toString();
}

} // namespace BrillhavenSettings
