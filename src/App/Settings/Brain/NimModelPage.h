#pragma once

#include "App/Settings/Brain/ProviderModelPage.h"

#include <optional>

/// Where NVIDIA NIM is served: in its cloud, or on a machine of the user.
class NimModelPage : public ProviderModelPage
{
    Q_OBJECT
    SHOWN(QString, baseURL)
    SHOWN_CONSTANT(QString, cloudBaseURL)
    SHOWN(QString, countLine) ///< empty unless the server has more models than are shown

public:
    using ProviderModelPage::ProviderModelPage;
    ~NimModelPage() override;

    /// Only `commitBaseURL` and the end of the page store the address: the key must not go to half-typed hosts.
    Q_INVOKABLE void editBaseURL(const QString &text);
    Q_INVOKABLE void commitBaseURL();
    // These two replace an address that was typed.
    Q_INVOKABLE void useCloud();
    Q_INVOKABLE void useLocal();

private:
    void storeBaseURL(const QString &url);

    std::optional<QString> m_typedBaseURL;
};
