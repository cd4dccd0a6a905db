/*
 * Trims a persona and, if enabled, adds the writing rules after an empty line; an empty persona
 * gives the rules alone.
 */
#include "Voice/Persona/Ste100WritingPolicy.h"

#include "Voice/Persona/InstructionTexts.h"

using namespace Qt::StringLiterals;

QString Ste100WritingPolicy::personaWithSte(const QString &persona, bool enabled)
{
    const QString text = persona.trimmed();
    if (!enabled)
        return text;
    return text.isEmpty() ? InstructionTexts::plainWriting.toString()
                          : "%1\n\n%2"_L1.arg(text, InstructionTexts::plainWriting);
}
