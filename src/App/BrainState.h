/*
 * Publishes which model answers, whether it is online, which models can be chosen and how the keys
 * stand. The shown model and the chosen one are kept apart, because a probe may put the name that
 * the server reports into the shown one, while the chosen one follows the settings. The provider's
 * models come with an owner and a revision: the first tells whose list it is, the second that it
 * has been loaded again.
 */
#pragma once

#include "Platform/Published.h"
#include "Voice/Brains/BrainChoice.h"

// Only named here, as the class holds no more than a reference. Code that calls into it needs the
// full header.
class AppState;

/// The language model that answers, those the user can choose from, and the keys they need.
class BrainState : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, llmHealthy, setLlmHealthy)
    PUBLISHED(bool, llmIsLocal, setLlmIsLocal)
    PUBLISHED(QString, llmModelSlug, setLlmModelSlug) ///< the one shown
    PUBLISHED(QString, llmSelectedModel, setLlmSelectedModel) ///< the one chosen
    PUBLISHED_OPTIONAL(QString, llmTurboModel, setLlmTurboModel)
    PUBLISHED(QList<BrainChoice>, brainRecents, setBrainRecents)
    PUBLISHED(QString, llmFooterLabel, setLlmFooterLabel, QStringLiteral("llm…"))
    PUBLISHED(QString, llmStatusDetail, setLlmStatusDetail)

    PUBLISHED(QStringList, llmDiscoveredModels, setLlmDiscoveredModels)
    PUBLISHED(bool, llmModelsLoading, setLlmModelsLoading)
    PUBLISHED(QStringList, providerModelIDs, setProviderModelIDs)
    PUBLISHED(QString, providerModelOwner, setProviderModelOwner)
    PUBLISHED(int, providerModelRevision, setProviderModelRevision)

    PUBLISHED(QString, openAIAuthLabel, setOpenAIAuthLabel, QStringLiteral("Checking…"))
    PUBLISHED(bool, openAIAuthOK, setOpenAIAuthOK)
    PUBLISHED(bool, openAIAuthBusy, setOpenAIAuthBusy)
    PUBLISHED(QString, openAIKeyDraft, setOpenAIKeyDraft)
    PUBLISHED(QString, openAIAuthMessage, setOpenAIAuthMessage)

    PUBLISHED(QString, claudeAuthLabel, setClaudeAuthLabel, QStringLiteral("Use Recheck to detect Claude credentials"))
    PUBLISHED(QString, claudeAuthMessage, setClaudeAuthMessage)
    PUBLISHED(bool, claudeAuthBusy, setClaudeAuthBusy)
    PUBLISHED(QString, claudeKeyDraft, setClaudeKeyDraft)

    PUBLISHED(QString, nimKeyDraft, setNimKeyDraft)
    PUBLISHED(bool, nimKeyBusy, setNimKeyBusy)
    PUBLISHED(bool, nimKeyOK, setNimKeyOK)
    PUBLISHED(QString, nimKeyMessage, setNimKeyMessage)
    PUBLISHED(QStringList, nimDiscoveredModels, setNimDiscoveredModels)
    PUBLISHED(QStringList, nimPopularModels, setNimPopularModels)

    PUBLISHED(QString, quennetKeyDraft, setQuennetKeyDraft)
    PUBLISHED(QString, quennetKeyLabel, setQuennetKeyLabel)
    PUBLISHED(QString, quennetKeyMessage, setQuennetKeyMessage)
    PUBLISHED(QString, cursorCloudKeyDraft, setCursorCloudKeyDraft)
    PUBLISHED(QString, cursorCloudKeyLabel, setCursorCloudKeyLabel)
    PUBLISHED(QString, cursorCloudKeyMessage, setCursorCloudKeyMessage)

public:
    // Takes the first model and the recents from the settings. The reference is kept, so the app
    // must outlive this object.
    explicit BrainState(AppState &app);

private:
    [[maybe_unused]] AppState &m_app;
};
