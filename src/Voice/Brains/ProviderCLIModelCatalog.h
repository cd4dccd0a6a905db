#pragma once

#include "Voice/Brains/ChatCompletionsClient.h"

#include <QStringList>

/// The models that each provider offers.
namespace ProviderCLIModelCatalog {

using Models = Result<QStringList, ChatCompletionsClient::ClientError>;

/// The provider's own list, or the built-in one if that fails or is empty. It fails only when it is cancelled.
[[nodiscard]] QCoro::Task<Models> load(LLMProvider provider, std::stop_token stop = {});
/// Never empty.
QStringList fallbackModels(LLMProvider provider);
/// `discovered` if it belongs to `provider`, else the built-in list. `owner` is the raw value of the provider that was
/// asked for it.
QStringList displayList(const QStringList &discovered, const QString &owner, LLMProvider provider);

/// What one server lists.
[[nodiscard]] QCoro::Task<Models> listing(BrainConfig brain, std::chrono::milliseconds limit, std::stop_token stop);

} // namespace ProviderCLIModelCatalog
