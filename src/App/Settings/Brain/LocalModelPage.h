#pragma once

#include "App/Settings/Brain/ProviderModelPage.h"

#include <optional>

/// The address and key of a local model server, and the models on it and on the disk.
class LocalModelPage : public ProviderModelPage
{
    Q_OBJECT
    SHOWN(QString, baseURL)
    SHOWN_CONSTANT(QString, baseURLPlaceholder)
    SHOWN(QString, problem) ///< why the server can't be used; empty if it can
    SHOWN(QString, diskTitle)
    SHOWN(QStringList, diskChips)
    SHOWN(QString, selectedDiskChip)
    SHOWN(QString, apiKey)

public:
    explicit LocalModelPage(AppState &app);
    ~LocalModelPage() override;

    /// Only `commitBaseURL` and the end of the page store the address: the key must not go to half-typed hosts.
    Q_INVOKABLE void editBaseURL(const QString &text);
    Q_INVOKABLE void commitBaseURL();
    Q_INVOKABLE void pickDiskChip(const QString &label);
    Q_INVOKABLE void editAPIKey(const QString &text);

private:
    std::optional<QString> m_typedBaseURL;
};
