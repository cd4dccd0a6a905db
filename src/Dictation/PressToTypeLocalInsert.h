#pragma once

#include <QString>

#include <optional>

/// A place for dictated text inside this program. None means another application.
enum class PressToTypeLocalInsert {
    Blocked, ///< the setup's tutorial is open, and not at its drill for typing
    HudDraft,
    TutorialField,
    IslandChat,
    OwnField, ///< any other that the user is typing in, such as one of the settings
};

namespace PressToTypeLocalInsertPolicy {

struct Wizard
{
    bool isTutorialOpen;
    bool isDrillActive;
};

/// The setup may have opened or closed while the user spoke.
std::optional<PressToTypeLocalInsert> completionDestination(std::optional<PressToTypeLocalInsert> captured,
                                                            Wizard wizard);

/// A field's text with the dictated one at its end.
QString merge(const QString &existing, const QString &dictated);

} // namespace PressToTypeLocalInsertPolicy
