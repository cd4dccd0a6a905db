#pragma once

#include "Platform/Network/Http.h"
#include "Voice/Brains/BrainManners.h"
#include "Voice/Brains/OrchestratorBrainScope.h"

/// Where and how one brain is asked.
struct BrainConfig
{
    enum Transport { ChatCompletions, Subscription, AnthropicMessages, OnDevice };

    LLMProvider provider{};
    Transport transport = ChatCompletions;
    QString baseURL;
    QString model;
    QString bearer; ///< empty if there is none
    QString accountId; ///< of the subscription
    bool isLocal = false;
    BrainManners manners;

    /// With the stored credentials. On the main thread they may be two seconds old (`CredentialFiles`).
    static BrainConfig of(const OrchestratorBrainScope::Snapshot &brain, const QString &modelOverride = {});
    /// Like `of`, after the files of the credentials have been read on another thread.
    [[nodiscard]] static QCoro::Task<BrainConfig> freshOf(OrchestratorBrainScope::Snapshot brain,
                                                          QString modelOverride = {});
    /// With the subscription or the platform key, whichever serves the model.
    static BrainConfig openAI(const QString &model);
    static BrainConfig openAIPlatform(const QString &model);
    static BrainConfig subscription(const QString &model);

    QString providerName() const;
    /// What the user must do before this brain can be asked; empty if nothing.
    QString missingCredential() const;

    /// A request below the base address that carries the credential.
    Http::Request request(QStringView path, std::chrono::milliseconds limit) const;
};

/// `config` with a sign-in that has been refreshed if it was due.
[[nodiscard]] QCoro::Task<BrainConfig> withFreshSignIn(BrainConfig config, std::stop_token stop);
