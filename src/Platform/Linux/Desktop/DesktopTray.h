/*
 * Shows an icon with a menu in the desktop's panel; what is set before the panel is ready waits in
 * the fields for appearOnce.
 */
#pragma once

#include "Platform/Facilities/Tray.h"

#include <memory>

class QMenu;
class QSystemTrayIcon;

/// `show` needs a `QApplication`.
class DesktopTray : public Tray
{
public:
    DesktopTray();
    ~DesktopTray() override;

    void show(const QImage &icon, const QString &title) override;
    void setToolTip(const QString &text) override;
    void setMenu(const TrayMenu &items) override;

private:
    void appearOnce();

    QImage m_outline;
    QString m_toolTip;
    TrayMenu m_items;
    std::unique_ptr<QMenu> m_menu;
    // Declared after the menu, which it uses without owning, so it is destroyed first.
    std::unique_ptr<QSystemTrayIcon> m_icon;
};
