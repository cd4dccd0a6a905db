/*
 * Creates, extends, searches and opens notes by title. Each action trims its input, runs as one
 * closure through run() and returns an Outcome; notesWrite is the exception and chooses between
 * notesAppend and notesCreate. Finding a note is shared: notesNamed puts the best match first, and
 * the callers use that first entry. Appending also asks isClear whether that match is beyond
 * doubt, because it changes the note, while opening is content with the best one.
 */
#include "Desktop/Organizer/MacProductivityServiceNotes.h"

#include "Desktop/Organizer/OrganizerAction.h"
#include "Platform/Background.h"
#include "Platform/Expression.h"
#include "Platform/Facilities/Notes.h"
#include "Platform/Platform.h"
#include "Platform/StableSort.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace OrganizerAction;

static Notes &notes()
{
    return *Platform::current().notes;
}

static Outcome refused(const QString &action, QStringView missing)
{
    return {MacActionResult::failed(action, u"%1 needs %2."_s.arg(action, missing)), Logged::No};
}

// Clipped because the sentence comes from the notes program and may be long.
static Outcome notesAutomationFailure(const QString &action, const QString &sentence)
{
    return {MacActionResult::failed(action, "Notes action failed: "_L1 + Text::clippedLine(sentence, 160))};
}

/// "Cabin wifi" finds "Wifi at the cabin".
static bool answers(const QString &text, const QString &query)
{
    // Both sides are lowered once, so the word test below need not care about case. The words may
    // stand in any order but must all be there.
    const QString given = text.toLower(), asked = query.toLower();
    return given.contains(asked)
        || std::ranges::all_of(asked.split(u' '), [&](const QString &word) { return Text::containsWord(given, word); });
}

static bool isTitle(const Note &note, const QString &query)
{
    return note.name.compare(query, Qt::CaseInsensitive) == 0;
}

/// The one with this title comes first, then those with these words in a row.
static QList<Note> notesNamed(const QString &query)
{
    QList<Note> found = notes().all();
    found.removeIf([&query](const Note &note) { return !answers(note.name, query); });
    // false sorts before true. For "cabin wifi", the note "Cabin wifi" gives (false, false), "Old
    // cabin wifi" (true, false) and "Wifi at the cabin" (true, true), so they come in this order.
    stableSort(found, [&query](const Note &note) {
        return std::pair(!isTitle(note, query), !note.name.contains(query, Qt::CaseInsensitive));
    });
    return found;
}

/// Whether the first of these notes must be the one that is meant.
static bool isClear(const QList<Note> &found, const QString &query)
{
    // The title test looks at the first entry alone, so the list must be in the order of
    // notesNamed. "Shopping" is clear even beside "Shopping list", but "shop" is not.
    return found.size() == 1 || (!found.isEmpty() && isTitle(found.first(), query));
}

static QString thereAre(const QList<Note> &some)
{
    QStringList names;
    for (const Note &note : some.mid(0, 20))
        names << note.name;
    // Of 25 notes, 20 are named and the answer ends with "and 5 more".
    if (some.size() > names.size())
        names << u"and %1 more"_s.arg(some.size() - names.size());
    // Without this hint, a shopping list that is a file gets a second one.
    return (names.isEmpty() ? u" There are none yet"_s : " There are: "_L1 + names.join("; "_L1))
        + ". It may also be a file, in Documents or on the Desktop."_L1;
}

QCoro::Task<MacActionResult> MacProductivityService::notesCreate(QString title, QString body, QString folder)
{
    static const Expression control(uR"(\p{Cc})");
    // Must come before the closure below, whose capture changes `title` in place. From "Milk", a
    // line break and "Eggs", the title becomes "Milk Eggs" and the body keeps both lines.
    if (body = body.trimmed(); body.isEmpty())
        body = title.trimmed(); // as it was written: the title loses its line breaks
    return run([title = title.replace(control, u" "_s).simplified(), body, folder = folder.trimmed()]() -> Outcome {
        const QString action = u"notes_create"_s;
        if (title.isEmpty())
            return refused(action, u"title");
        // The answer takes name and folder from the note that comes back, which tells where it
        // really went, even when no folder was asked for.
        const auto note = notes().create(title, body, folder);
        if (!note)
            return notesAutomationFailure(action, note.error().sentence);
        return {{.action = action,
                 .detail = u"Created note \"%1\"."_s.arg(note->name),
                 .evidence = {{u"title"_s, title}, {u"folder"_s, note->folder}, {u"app"_s, u"Notes"_s}}}};
    });
}

QCoro::Task<MacActionResult> MacProductivityService::notesWrite(QString title, QString body)
{
    // An exact title is required here; a note that merely resembles it must not receive the text,
    // so a new one is made. Looking at the first entry is enough, as notesNamed puts an exact
    // title there.
    const bool isThere = co_await Background::ResultOf([title] {
        const QList<Note> found = notesNamed(title);
        return !found.isEmpty() && isTitle(found.first(), title);
    });
    // An empty body goes to notesCreate even if the note exists, since notesAppend would refuse
    // it.
    if (isThere && !body.isEmpty())
        co_return co_await notesAppend(title, body);
    co_return co_await notesCreate(title, body, {});
}

QCoro::Task<MacActionResult> MacProductivityService::notesAppend(QString title, QString text)
{
    return run([title = title.trimmed(), text = text.trimmed()]() -> Outcome {
        const QString action = u"notes_append"_s;
        if (title.isEmpty() || text.isEmpty())
            return refused(action, title.isEmpty() ? u"title" : u"text");
        const QList<Note> found = notesNamed(title);
        // Text in the wrong note is hard to find again, so several matches without an exact title
        // stop here with nothing written.
        if (!isClear(found, title)) {
            const QString what =
                found.isEmpty() ? u"No title of a note contains \"%1\"."_s : u"Several notes match \"%1\"."_s;
            // Names the candidates if there are several, or else all the notes, so that the next
            // try can use a real title.
            return {MacActionResult::failed(action,
                                            what.arg(title) + " Nothing was added."_L1
                                                + thereAre(found.isEmpty() ? notes().all() : found)),
                    Logged::No};
        }
        if (const auto added = notes().append(found.first(), text); !added)
            return notesAutomationFailure(action, added.error().sentence);
        return {{.action = action,
                 .detail = u"Added to note \"%1\"."_s.arg(found.first().name),
                 .evidence = {{u"folder"_s, found.first().folder}, {u"app"_s, u"Notes"_s}}}};
    });
}

QCoro::Task<MacActionResult> MacProductivityService::notesSearch(QString query, int limit)
{
    return run([query = query.trimmed(), limit]() -> Outcome {
        const QString action = u"notes_search"_s;
        // Titles come first, as they are cheaper: the texts are fetched one note at a time, and
        // just when no title fits.
        QList<Note> found = notesNamed(query);
        const bool isInTitles = !found.isEmpty();
        if (!isInTitles) { // "milk" stands in the shopping list
            found = notes().all();
            found.removeIf([&query](const Note &note) { return !answers(notes().text(note), query); });
        }
        // Taken before the cut, so that the number of unlisted notes can be told: 25 matches and a
        // limit of 20 leave 5.
        const qsizetype all = found.size();
        found = found.mid(0, std::clamp(limit, 1, 20));
        const QString count = QString::number(found.size());
        QString detail = found.isEmpty()
            ? u"No Notes matched \"%1\"."_s.arg(query) + thereAre(notes().all())
            : (isInTitles ? u"Found %1 note(s) for \"%2\":"_s : u"Found %1 note(s) with \"%2\" in the text:"_s)
                  .arg(count, query);
        for (const Note &note : found)
            detail += u"\n• "_s + note.name + note.changed.toString(u" (yyyy-MM-dd)"_s);
        if (all > found.size()) // else a model takes these for all
            detail += u"\nNot listed: %1 more."_s.arg(all - found.size());
        MacActionResult result{
            .action = action, .detail = detail, .evidence = {{u"query"_s, query}, {u"count"_s, count}}};
        if (isClear(found, query))
            result.evidence.insert(u"file"_s, found.first().id);
        return {result};
    });
}

QCoro::Task<MacActionResult> MacProductivityService::notesOpen(QString query)
{
    return run([query = query.trimmed()]() -> Outcome {
        const QString action = u"notes_open"_s;
        // notesNamed would match every note for an empty query and an arbitrary one would open, so
        // this case gets an empty list and thus the program itself.
        const QList<Note> found = query.isEmpty() ? QList<Note>() : notesNamed(query);
        const NoteWindow window = notes().show(found.isEmpty() ? std::nullopt : std::optional(found.first()));
        if (window == NoteWindow::None)
            return notesAutomationFailure(action, u"No program could be started to show it."_s);
        // The request was accepted but its effect was not seen, so the answer claims no more than
        // that.
        if (window == NoteWindow::NotSeen) {
            const QString what = found.isEmpty() ? u"Notes"_s : u"note \"%1\""_s.arg(found.first().name);
            return {{MacActionResult::Status::Partial, action,
                     u"Asked the desktop to open %1, but saw no window with it yet."_s.arg(what)}};
        }
        if (query.isEmpty())
            return {{.action = action, .detail = u"Opened Notes."_s}};
        const QString detail = found.isEmpty() ? u"Opened Notes (no exact title match for \"%1\")."_s.arg(query)
                                               : u"Opened note \"%1\"."_s.arg(found.first().name);
        return {{.action = action, .detail = detail, .evidence = {{u"query"_s, query}}}};
    });
}
