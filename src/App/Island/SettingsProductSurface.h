#pragma once

#include "Platform/Field.h"

#include <QStringList>

struct SettingsTab
{
    Q_GADGET
    FIELD(QString, id)
    FIELD(QString, title)
    FIELD(QString, symbol)
    FIELD(QString, subtitle)
    FIELD(QString, groupHeader) ///< a heading above the tab in the rail; empty for most
};

/// The tabs of the settings, and the names that lead to them, such as "guardrails" or " Voice".
namespace SettingsProductSurface {

const QList<SettingsTab> &allTabs();
/// The id of the tab that has this name, or that holds the page of this name; else of the first tab.
QString remapLegacyTab(const QString &name);
const SettingsTab &tab(const QString &name);
/// The section that the name asks for within its tab.
std::optional<QString> foldedSection(const QString &name);

} // namespace SettingsProductSurface
