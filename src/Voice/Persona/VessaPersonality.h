#pragma once

#include <QList>
#include <QString>

#include <optional>

/// The assistant's persona, as the settings hold it.
namespace VessaPersonality {

inline constexpr QLatin1StringView defaultName("Ilvane");

struct SoulTemplate
{
    QString id;
    QString label;
    QString detail;
    QString tagline;
    QString systemPersona; ///< may hold "{{companionName}}", like `ttsStyle`
    QString ttsStyle;
    QString rivuderoExtras;

    bool operator==(const SoulTemplate &) const = default;
};

const QList<SoulTemplate> &templates();
/// The first template for an unknown id.
const SoulTemplate &templateWithId(const QString &id);
/// Replaces the stored persona; it keeps the name that the user gave it.
void store(const SoulTemplate &soul);

/// The name to show, speak and prompt with; never empty.
QString currentName();
QString resolvedName(const QString &stored);
/// Puts the name in the place of the placeholder, and of a built-in name where that means the persona.
QString withCurrentName(const QString &text, const std::optional<QString> &name = std::nullopt);

// The stored texts, or the template's where they are empty.
QString tagline();
QString systemPersonaBase();
QString rivuderoExtras();
QString ttsStyleInstructions();

enum class Rivudero { No, Yes };

/// The beginning of a brain's prompt.
QString instructions(const QString &liveContext, Rivudero rivudero);

/// Fills an empty persona from its template, and brings one of an older version up to date.
void seedIfNeeded();
/// Settings that still carry the persona's former name get the present one.
void repairLegacyVessaIdentityIfNeeded();

} // namespace VessaPersonality
