#pragma once

#include "Language/Utterance.h"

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
/// "Fill in my name" does, "did it fill in my name?" asks.
bool isSurfaceActionIntent(const Utterance &said);
/// "Summarize this" does; "when is my dentist's appointment?" may have nothing to do with the page.
bool asksWhatPageSays(const Utterance &said);
QString formatControls(const QList<Control> &controls, qsizetype limit = listedControls);

} // namespace HudSurfaceActPolicy
