#pragma once

#include "Platform/Facilities/Tray.h"

#include <stdexcept>

class FakeTray : public Tray
{
public:
    QImage icon;
    QString title;
    QString toolTip;
    TrayMenu menu;

    void show(const QImage &shownIcon, const QString &shownTitle) override
    {
        icon = shownIcon;
        title = shownTitle;
    }
    void setToolTip(const QString &text) override { toolTip = text; }
    void setMenu(const TrayMenu &items) override { menu = items; }

    const TrayMenu &open()
    {
        Q_EMIT menuAboutToOpen();
        return menu;
    }

    /// Opens the menu and chooses a row, also of a submenu.
    void choose(const QString &wanted)
    {
        TrayMenu rows = open();
        for (size_t next = 0; next < rows.size(); ++next) {
            const TrayItem row = rows[next];
            if (row.title == wanted && row.action)
                return row.action();
            rows.insert(rows.end(), row.submenu.begin(), row.submenu.end());
        }
        throw std::runtime_error("no row " + wanted.toStdString());
    }
};
