/*
 * Supplies the assistant's name and moves settings from the former name to the present one.
 * `currentName` runs the repair before it reads the name.
 */
#include "Voice/VessaPersonality.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Settings/PersonaSettings.h"

using namespace Qt::StringLiterals;
using namespace BrillhavenSettings;
using VessaPersonality::defaultName;

static bool containsLegacyVessaIdentity(const QString &text)
{
    return Text::containsAny(text.toLower(),
                             {u"you are vessa", u"i'm vessa", u"i am vessa", u"call me vessa", u"named vessa"});
}

static QString withDefaultName(QString text)
{
    // "You are Vessa" and "Vessa's" are changed, "ask Vessa" is not. The lookahead keeps the
    // apostrophe out of the replaced text.
    static const Expression builtInName(
        uR"((?i)(\b(?:you are|i'm|i am|call me|named)\s+)(?:Vessa|Ilvane)\b|\b(?:Vessa|Ilvane)(?=['’]s\b))");
    // The second step also fills placeholders that the text already had.
    return text.replace(builtInName, uR"(\1{{companionName}})"_s).replace("{{companionName}}"_L1, defaultName);
}

QString VessaPersonality::currentName()
{
    repairLegacyVessaIdentityIfNeeded();
    const QString name = soulName().trimmed();
    return name.isEmpty() ? defaultName : name;
}

void VessaPersonality::repairLegacyVessaIdentityIfNeeded()
{
    // Both checks come before any write, because the test for the speaking style still needs their
    // results. A style that alone has the former name is left as it is.
    const bool isNameLegacy = soulName().trimmed().compare("Vessa"_L1, Qt::CaseInsensitive) == 0;
    const bool isPersonaLegacy = containsLegacyVessaIdentity(soulPersona());
    if (isNameLegacy)
        soulName.set(defaultName);
    if (isPersonaLegacy)
        soulPersona.set(withDefaultName(soulPersona()));
    if ((isNameLegacy || isPersonaLegacy) && containsLegacyVessaIdentity(soulTTSStyle()))
        soulTTSStyle.set(withDefaultName(soulTTSStyle()));
}
