/*
 * Decides where dictated text goes once it is ready, and joins it to a field's text.
 */
#include "Dictation/PressToTypeLocalInsert.h"

std::optional<PressToTypeLocalInsert> PressToTypeLocalInsertPolicy::completionDestination(
    std::optional<PressToTypeLocalInsert> captured, Wizard wizard)
{
    using enum PressToTypeLocalInsert;
    // The tutorial's field needs its drill still running; every other destination, none included,
    // is blocked while the tutorial is open.
    const bool isBlocked = captured == TutorialField ? !wizard.isDrillActive : wizard.isTutorialOpen;
    return isBlocked ? Blocked : captured;
}

QString PressToTypeLocalInsertPolicy::merge(const QString &existing, const QString &dictated)
{
    QString addition = dictated.trimmed();
    if (addition.isEmpty())
        return existing;
    if (existing.trimmed().isEmpty())
        return addition;
    // The check above ensures that there is a last character. "Hi" and "there" become "Hi there";
    // after a line break no space is added.
    const bool endsInGap = QStringView(u" \n\t").contains(existing.back());
    return endsInGap ? QString(existing + addition) : QString(existing + u' ' + addition);
}
