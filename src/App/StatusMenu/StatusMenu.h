#pragma once

#include "App/StatusMenu/GatewayMenu.h"

class AppState;

/// The program's item in the tray, and what its menu does.
class StatusMenu : public QObject
{
    Q_OBJECT

public:
    explicit StatusMenu(AppState &app);
    ~StatusMenu() override;

    void installStatusItem();
    void installStatusMenu();

    Q_SIGNAL void quitChosen();

private:
    void menuNeedsUpdate();
    void refreshItems();
    void togglePressToType();
    void toggleSilentWork();

    AppState &m_app;
    Tray &m_tray;
    GatewayMenu m_gatewayMenu;
};
