#pragma once

#include "Platform/Facilities/KeyEvent.h"

#include <QObject>
#include <QString>

#include <optional>

class QJsonObject;

/// The keys that make up a hotkey, and what the user sees for it.
struct HotkeyBinding
{
    Q_GADGET
    Q_PROPERTY(QString label MEMBER label CONSTANT)

public:
    enum class Mode {
        SingleModifier, ///< one modifier key on its own
        KeyCombo, ///< an ordinary key while `requiredModifiers` are down
        DualChord, ///< two modifier keys together
    };

    Mode mode = Mode::SingleModifier;
    KeyCode primaryKeyCode = 0;
    KeyCode secondaryKeyCode = 0;
    ModifierFlags requiredModifiers = 0;
    bool flexibleControl = false; ///< in a chord, either Control key will do
    QString label;

    bool operator==(const HotkeyBinding &) const = default;

    /// None for modifiers on their own.
    std::optional<KeyCombination> combination() const;
    void refreshLabel();
    static QString keyCodeSymbol(KeyCode code);

    static std::optional<HotkeyBinding> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};
