#pragma once

#include "Platform/Linux/Desktop/Keyring.h"

/// Brillhaven's entry in whatever keeps the passwords of this desktop: GNOME's keyring, KDE's wallet and others.
class DesktopKeyring : public Keyring
{
    Q_OBJECT

public:
    DesktopKeyring();

    Result<QByteArray, QString> read() override;
    bool isMissing() override;
    std::optional<QString> write(const QByteArray &content) override;

private:
    Q_SLOT void look();
};
