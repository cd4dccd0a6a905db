#pragma once

#include "Desktop/Page/HudSurfaceActPolicy.h"
#include "Platform/Facilities/Accessibility.h"

/// What is worth keeping of a browser's window.
namespace PageHarvestPolicy {

/// Titles, addresses and labels go into prompts, and a page can make them as long as it likes.
constexpr qsizetype longestName = 300;

using HudSurfaceActPolicy::Control;

bool isUsefulBrowserTitle(const QString &title, const QString &appName = {});
/// Whole lines only.
QString joined(const QStringList &lines, qsizetype maxChars);

/// None unless the element is a labelled field, button or link.
std::optional<Control> controlOf(const AccessibleDetails &element);
QList<Control> dedupeControls(const QList<Control> &controls);

/// The place of the window that covers most of `target`; of several, that of the one with this title.
std::optional<qsizetype> windowCovering(const QList<AccessibleDetails> &windows, const QRectF &target,
                                        const QString &title);

} // namespace PageHarvestPolicy
