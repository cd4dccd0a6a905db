#include "Voice/Brains/ChatCompletionsClient.h"

using namespace Qt::StringLiterals;

QCoro::Task<QJsonObject> ChatCompletionsClient::sidecarBrainPayload(std::stop_token stop)
{
    const BrainConfig brain = co_await withFreshSignIn(config(Brain::fromSettings()), stop);
    QJsonObject payload{{"provider"_L1, brain.providerName()}, {"model"_L1, brain.model}};
    const auto addServer = [&](const QString &keyIfNone) {
        payload["baseUrl"_L1] = brain.baseURL;
        payload["apiKey"_L1] = brain.bearer.isEmpty() ? keyIfNone : brain.bearer;
    };
    switch (brain.provider) {
    case LLMProvider::OpenAI:
        addServer({});
        if (!brain.accountId.isEmpty())
            payload["accountId"_L1] = brain.accountId;
        break;
    case LLMProvider::Local: addServer(u"local"_s); break;
    case LLMProvider::Nim:
        addServer({});
        payload["provider"_L1] = "openai_compatible"_L1;
        payload["label"_L1] = "nvidia_nim"_L1;
        break;
    case LLMProvider::Claude:
    case LLMProvider::AppleFoundation: payload["hostOnly"_L1] = true; break;
    case LLMProvider::Grok: break;
    }
    co_return payload;
}
