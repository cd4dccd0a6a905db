/*
 * Keeps up to 20 texts pasted into messages, newest first, and cuts them out of what the user
 * says. noteEdit has to see the changes in their order, since it finds a pasted text by its exact
 * wording, and leftOutOf removes exact matches only. Both hold the same lock while they use the
 * shared list.
 */
#include "Agent/Intent/ShownText.h"

#include "Platform/Platform.h"

#include <algorithm>
#include <mutex>

using namespace Qt::StringLiterals;

namespace {

struct Pasted
{
    std::mutex lock;
    QStringList latest;

    static Pasted &shared() { return Platform::current().shared<Pasted>(); }
};

} // namespace

/// A name, an address or a few values belong to the sentence around them.
static bool isText(const QString &pasted)
{
    // Six words have five spaces between them, so six are the least that count as a text.
    constexpr qsizetype mostWordsOfAValue = 5;
    return pasted.simplified().count(u' ') >= mostWordsOfAValue;
}

// What an edit inserted, found by dropping the common beginning and then the common end: from "Hi
// Ann" to "Hi dear Ann" that leaves "dear". The beginning is cut off first so that the two can't
// overlap.
static QString addition(QStringView before, QStringView after)
{
    const qsizetype start = std::ranges::mismatch(before, after).in2 - after.begin();
    const QStringView old = before.sliced(start), now = after.sliced(start);
    const auto same = std::mismatch(old.rbegin(), old.rend(), now.rbegin(), now.rend()).second - now.rbegin();
    return now.chopped(same).trimmed().toString();
}

void ShownText::noteEdit(const QString &before, const QString &after, bool isPasted)
{
    constexpr qsizetype mostKept = 20;
    const QString added = addition(before, after);
    const bool isDictated = isText(added) && !isPasted;
    Pasted &pasted = Pasted::shared();
    const std::scoped_lock lock(pasted.lock);
    for (QString &text : pasted.latest) {
        const qsizetype place = before.indexOf(text);
        // A long addition that wasn't pasted changes no entry, or his own sentences inside a
        // pasted text would count as pasted too.
        if (isDictated || place < 0 || after.contains(text))
            continue;
        // It isn't his own once he has changed a word of it.
        const QString changed = after.mid(place, std::max<qsizetype>(0, text.size() + after.size() - before.size()));
        // The stretch is as long as the old text plus the growth of the message: 40 characters, in
        // a message that goes from 100 to 103, become 43.
        if (isText(changed))
            text = changed;
    }
    if (isPasted && isText(added))
        pasted.latest.prepend(added);
    pasted.latest.resize(std::min(pasted.latest.size(), mostKept));
}

QString ShownText::leftOutOf(const QString &said)
{
    Pasted &pasted = Pasted::shared();
    const std::scoped_lock lock(pasted.lock);
    QString own = said;
    for (const QString &text : std::as_const(pasted.latest))
        own.remove(text);
    return own == said ? said : own.trimmed();
}
