#include "Agent/Loop/RivuderoToolLoop.h"

#include "Platform/Text.h"
#include "Settings/BrainSettings.h"
#include "Voice/Credentials/APIKeyStore.h"

using namespace Qt::StringLiterals;

std::optional<QString> RivuderoToolLoop::superFastCloudModelOverride(const OrchestratorBrainScope::Snapshot &brain)
{
    if (!BrillhavenSettings::superFastMode() || brain.provider != LLMProvider::OpenAI)
        return std::nullopt;
    const QString model = brain.cloudModel.trimmed().toLower();
    if (Text::containsAny(model, {u"luna", u"sol", u"terra"})
        || BrillhavenSettings::cachedCodexCatalog().contains(model, Qt::CaseInsensitive))
        return std::nullopt;
    if (APIKeyStore::oauthAccessToken())
        return u"gpt-5.6-luna"_s;
    if (model.startsWith("gpt-5"_L1) || !APIKeyStore::openAIAPIKey())
        return std::nullopt;
    return u"gpt-4o-mini"_s;
}
