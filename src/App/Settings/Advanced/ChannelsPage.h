#pragma once

#include "App/Settings/SettingsPage.h"

#include <optional>

class MessagingGatewayService;

/// The messaging gateway, and Telegram with its pairing. The gateway is polled while this is shown.
class ChannelsPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(bool, isOnline)
    SHOWN(QString, statusLine)
    SHOWN(bool, isBusy)
    SHOWN(bool, canRestart)
    SHOWN(QString, caption)
    SHOWN(QString, lastError)

    SHOWN(bool, isTelegramOn)
    SHOWN(bool, isTelegramLive)
    SHOWN(QString, telegramStatus)
    SHOWN(QString, telegramTokenDraft)
    SHOWN(QString, telegramAllowDraft)
    SHOWN(bool, refusesTelegramList)
    SHOWN(QString, namesInTelegramList) ///< such as "@ann": only numbers let somebody in
    SHOWN(bool, isTelegramListEmpty)
    SHOWN(QString, pairingCode) ///< empty once it has expired
    SHOWN(QString, pairingNote)
    SHOWN(QString, pendingUserId)

public:
    explicit ChannelsPage(AppState &app);
    ~ChannelsPage() override;

    Q_INVOKABLE void editTelegramToken(const QString &text);
    Q_INVOKABLE void editTelegramAllowlist(const QString &text);
    /// True if this has changed a setting.
    bool persistChannelDrafts();
    Q_INVOKABLE void saveAndRestartGateway();
    Q_INVOKABLE void switchTelegram(bool isOn);
    Q_INVOKABLE void refresh();
    Q_INVOKABLE void restart();
    Q_INVOKABLE void issuePairingCode();
    Q_INVOKABLE void confirmPairing();
    Q_INVOKABLE void rejectPairing();

private:
    MessagingGatewayService &m_gateway;
    // Set once the user has typed something. An untouched field saves nothing: while the keyring is locked, it is empty.
    std::optional<QString> m_telegramToken;
    std::optional<QString> m_telegramAllowlist;
};
