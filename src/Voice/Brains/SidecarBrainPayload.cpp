/*
 * Writes out the configured brain as JSON for the sidecar, once its sign-in has been refreshed.
 * Which fields it gets depends on transport and provider, and the early returns leave out address
 * and key.
 */
#include "Voice/Brains/ChatCompletionsClient.h"

using namespace Qt::StringLiterals;

QCoro::Task<QJsonObject> ChatCompletionsClient::sidecarBrainPayload(std::stop_token stop)
{
    const BrainConfig brain = co_await withFreshSignIn(config(Brain::fromSettings()), stop);
    QJsonObject payload{{"provider"_L1, brain.providerName()}, {"model"_L1, brain.model}};
    if (brain.transport == BrainConfig::AnthropicMessages || brain.transport == BrainConfig::OnDevice) {
        payload["hostOnly"_L1] = true;
        co_return payload;
    }
    if (brain.provider == LLMProvider::Grok) // the sidecar reads Grok's sign-in itself
        co_return payload;

    payload["baseUrl"_L1] = brain.baseURL;
    // A local server without a key gets the word "local" in its place; for other providers an
    // empty key stays empty.
    payload["apiKey"_L1] = brain.bearer.isEmpty() && brain.provider == LLMProvider::Local ? u"local"_s : brain.bearer;
    if (!brain.accountId.isEmpty())
        payload["accountId"_L1] = brain.accountId;
    // Grok has returned above, so it isn't renamed here.
    if (brain.provider != LLMProvider::OpenAI && brain.provider != LLMProvider::Local) {
        payload["provider"_L1] = "openai_compatible"_L1;
        payload["label"_L1] = brain.provider == LLMProvider::Nim ? u"nvidia_nim"_s : brain.providerName();
    }
    co_return payload;
}
