#pragma once

#include <QList>
#include <QString>

/// Whether the user wants something done in the window beneath the companion, and what that window offers for it.
namespace HudSurfaceActPolicy {

struct Control
{
    QString role;
    QString label = {};
    QString placeholder = {};
    QString value = {};

    QString line() const;
    bool operator==(const Control &) const = default;
};

constexpr qsizetype listedControls = 24;

/// "AXSecureTextField" becomes "text field".
QString compactRole(const QString &role);
bool isEvidenceOnlyIntent(const QString &text);
bool isSurfaceActionIntent(const QString &text);
QString formatControls(const QList<Control> &controls, qsizetype limit = listedControls);

} // namespace HudSurfaceActPolicy
