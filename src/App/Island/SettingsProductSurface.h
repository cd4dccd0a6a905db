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
    FIELD(QString, groupHeader) ///< stands above it in the rail, if it is the first of a group that has one
};

/// The tabs of the settings, and the names that lead to them. A name may have any letter case, and blanks at its ends.
namespace SettingsProductSurface {

const QList<SettingsTab> &allTabs();
/// The tab that has this name or holds the page of this name; the first tab if there is none.
QString remapLegacyTab(const QString &name);
const SettingsTab &tab(const QString &name);
/// The section of its tab that a name asks for.
std::optional<QString> foldedSection(const QString &name);

} // namespace SettingsProductSurface
