#pragma once

#include "Desktop/Page/HudSurfaceActPolicy.h"
#include "Platform/Facilities/Accessibility.h"

#include <QCoroTask>
#include <QRectF>

#include <optional>
#include <stop_token>

/// Reads the page that a browser shows, through its controls. It never clicks, scrolls or moves the focus.
namespace BrowserAXContext {

struct Snapshot
{
    std::optional<QString> title = {};
    std::optional<QString> url = {};
    std::optional<QString> visibleText = {};
    QList<HudSurfaceActPolicy::Control> controls = {};
    QList<std::pair<AccessibleElement, QString>> areas = {}; ///< with their whole text

    bool operator==(const Snapshot &) const = default;
};

/// Reads the window at `bounds`, in pixels from the desktop's top left. Never on the main thread.
Snapshot read(int pid, const QRectF &bounds, const QString &fallbackTitle);
/// A browser may only begin to describe its page when it is first asked.
[[nodiscard]] QCoro::Task<Snapshot> readWithRetry(int pid, QRectF bounds, QString fallbackTitle, qsizetype minBodyChars,
                                                  std::stop_token stop);

} // namespace BrowserAXContext
