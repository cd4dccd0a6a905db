#include "Hands/Skills/NoteWriteSkill.h"

#include "Desktop/Organizer/MacProductivityServiceNotes.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

#include <span>

using namespace Qt::StringLiterals;
using Note = NoteWriteSkill::Note;
using Status = SkillReceipt::Status;

constexpr QStringView requestPhrases[] = {u"create a note", u"make a note",       u"new note",      u"write a note",
                                          u"add a note",    u"note titled",       u"note called",   u"jot down",
                                          u"save a note",   u"put this in notes", u"in apple notes"};
constexpr QStringView titleMarkers[] = {u" titled ", u" called ", u" named "};
constexpr QStringView requestPrefixes[] = {u"create a note ", u"make a note ", u"new note ", u"write a note ",
                                           u"add a note ",    u"save a note ", u"note: ",    u"notes: ",
                                           u"note ",          u"jot down "};
constexpr QStringView separators[] = {u" with body ", u" — ", u" - ", u": "};

static Note splitTitleBody(QString text)
{
    static const Expression quotes(uR"(^["']+|["']+$)");
    static const Expression framing(uR"((?is)^about | in (?:apple )?notes.*)");
    static const Expression edges(uR"(^(?:(?!["'])[\s\p{P}])+|(?:(?!["'])[\s\p{P}])+$)");
    text = text.trimmed().remove(quotes);
    for (const QStringView separator : separators) {
        const qsizetype at = text.indexOf(separator, 0, Qt::CaseInsensitive);
        if (at > 0 && !text.first(at).trimmed().isEmpty())
            return {text.first(at).trimmed(), text.sliced(at + separator.size()).trimmed()};
    }
    text.remove(framing).remove(edges);
    if (!Text::isLongerThan(text, 80) || !text.contains(u'.'))
        return {text};
    return {text.section(u'.', 0, 0).trimmed(), text.section(u'.', 1).trimmed()};
}

Note NoteWriteSkill::parseNote(const QString &request)
{
    static const Expression leadIn(uR"(^[\s:,]+)");
    const QString text = request.trimmed();
    for (const QStringView marker : titleMarkers) {
        if (const qsizetype at = text.indexOf(marker, 0, Qt::CaseInsensitive); at >= 0)
            return splitTitleBody(text.sliced(at + marker.size()));
    }
    for (const QStringView prefix : requestPrefixes) {
        if (text.startsWith(prefix, Qt::CaseInsensitive))
            return splitTitleBody(text.sliced(prefix.size()));
    }
    // "Please make a note: buy milk". The last phrase comes after its title.
    for (const QStringView phrase : std::span(requestPhrases).first(std::size(requestPhrases) - 1)) {
        if (const qsizetype at = text.indexOf(phrase, 0, Qt::CaseInsensitive); at >= 0)
            return splitTitleBody(text.sliced(at + phrase.size()).remove(leadIn));
    }
    return {};
}

bool NoteWriteSkill::matches(const QString &utterance) const
{
    // "Add a note to the README" asks for something else, and "Note that the tests need Redis" for nothing.
    static const Expression otherwiseMeant(
        uR"(\bnote (?:to|in|on|at) (?:the|this|that|our|my|each|every) (?!notes)|^note (?:that|how)\b)");
    const QString text = utterance.toLower();
    const bool isAskedFor = Text::startsWithAny(text, {u"note ", u"note:", u"notes:"})
        || std::ranges::any_of(requestPhrases,
                               [&text](QStringView phrase) { return Text::containsWord(text, phrase); });
    return isAskedFor && !Text::containsAny(text, {u"session", u"brillhaven"}) && !text.contains(otherwiseMeant);
}

QCoro::Task<SkillReceipt> NoteWriteSkill::execute(SkillContext context) const
{
    SkillReceipt receipt{.skillId = id(), .hands = {u"domain"_s}};
    const auto [title, body] = parseNote(context.utterance);
    if (title.isEmpty()) {
        receipt.status = Status::Clarify;
        receipt.speak = u"What should I title the note?"_s;
        receipt.chat = u"Need a note title (e.g. \"Create a note called Ship plan\")."_s;
        receipt.tools = {u"note_clarify"_s};
        co_return receipt;
    }

    const QString line = co_await MacProductivityService::notesCreate(title, body, {});
    const bool isSaved = Text::startsWithAny(line, {u"OK:", u"PARTIAL:"});
    receipt.speak = isSaved ? u"Saved note \"%1\" in Notes."_s.arg(title) : u"Couldn't create that note."_s;
    receipt.chat = (isSaved ? u"**Note saved**"_s : u"**Note not saved**"_s) + u"\n\n• Title: "_s + title;
    if (!body.isEmpty())
        receipt.chat += u"\n• Body: "_s + Text::clipped(body, 200, 200);
    receipt.chat += "\n\n"_L1 + line;
    if (isSaved) {
        receipt.status = line.startsWith("OK:"_L1) ? Status::Ok : Status::Partial;
    } else if (line.startsWith("BLOCKED:"_L1)) {
        receipt.status = Status::Blocked;
    }
    receipt.chat += SkillReceipt::receiptFooter({{u"title"_s, title}});
    receipt.evidence = {
        {u"title"_s, title}, {u"bodyLen"_s, QString::number(Text::count(body))}, {u"result"_s, Text::first(line, 120)}};
    receipt.tools = {u"notes_create"_s};
    co_return receipt;
}
