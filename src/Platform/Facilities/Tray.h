#pragma once

#include <QImage>
#include <QObject>

#include <functional>
#include <vector>

/// One row of the tray's menu. With neither action nor submenu it is disabled.
struct TrayItem
{
    QString title; ///< plain text; empty for a separator
    std::function<void()> action;
    bool isChecked = false;
    Qt::Key key = {}; ///< with Control, while the menu is open
    std::vector<TrayItem> submenu;

    static TrayItem separator() { return {}; }
};

using TrayMenu = std::vector<TrayItem>;

/// The program's item in the desktop's tray. Some desktops have no tray, and nothing tells.
class Tray : public QObject
{
    Q_OBJECT

public:
    /// The icon is shown in one colour. Without an icon, the title is shown.
    virtual void show(const QImage & /*icon*/, const QString & /*title*/) {}
    virtual void setToolTip(const QString &) {}
    /// May be called while the menu is open.
    virtual void setMenu(const TrayMenu &) {}

    Q_SIGNAL void menuAboutToOpen();
};
