#pragma once

#include "Channels/GatewayDoctorPolicy.h"
#include "Platform/Facilities/Alerts.h"
#include "Platform/Facilities/Tray.h"

class AppState;
class MessagingGatewayService;

/// The rows of the status menu that are about the messaging gateway, and their alerts.
class GatewayMenu : public QObject
{
    Q_OBJECT

public:
    explicit GatewayMenu(AppState &app);

    TrayMenu items();
    void refreshStatus();
    Q_SIGNAL void itemsChanged();

private:
    void showGatewayStatus();
    void runGatewayDoctor();
    void openChannelsSettings();

    void presentStatus();
    void presentReport(const GatewayDoctorPolicy::Report &report);
    void announce(const QString &title, const QString &line);
    void present(const QString &title, const QStringList &lines, Alert::Style style);
    void restartGateway();

    AppState &m_app;
    MessagingGatewayService &m_gateway;
};
