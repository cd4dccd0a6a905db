#pragma once

#include "Desktop/Page/HudSurfaceActPolicy.h"

#include <QString>

#include <optional>

/// The window beneath the companion's head.
struct HudUnderlayContext
{
    int pid = 0;
    QString appName;
    QString windowTitle;
    std::optional<QString> bundleId;
    std::optional<QString> documentPath; ///< a browser's address
    std::optional<QString> linkedSessionId;
    std::optional<QString> linkedProjectName;
    std::optional<QString> browserURL;
    std::optional<QString> browserVisibleText;
    QList<HudSurfaceActPolicy::Control> browserControls = {};
    bool showsSession = false; ///< the linked session runs in it; else the window only names its project

    bool operator==(const HudUnderlayContext &) const = default;

    bool isBrowser() const;
    /// Names the window to a brain.
    QString contextLine() const;
    QString chipLabel() const;
    /// "~/lantern — zsh" becomes "~/lantern".
    static QString terminalTitleLead(const QString &title);
};
