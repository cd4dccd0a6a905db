/*
 * Recognizes a request to write a note, splits its words into title and body, and saves them in
 * Notes. `parseNote` is the one reader: `matches` asks only whether it finds a note, and `execute`
 * calls it again for the values. The outcome of the save then decides the status and the words of
 * the receipt.
 */
#include "Hands/Skills/NoteWriteSkill.h"

#include "Desktop/Organizer/MacProductivityServiceNotes.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using Note = NoteWriteSkill::Note;
using Status = SkillReceipt::Status;

#define A_NOTE "(create|make|take|write|add|save) [me] (a|another) [quick|new] note"
/// All that follows a colon is content. Only a brain knows what "jot down the names of my sessions" asks for.
static const Phrase afterAColon = u"(note|note to self|jot down|new note|" A_NOTE "): {content}";
static const Phrase withTitle = u"(" A_NOTE "|new note|note) (called|titled|named) {content}";
#undef A_NOTE

static Note splitTitleBody(QString text)
{
    // The first group is lazy, so the earliest separator splits: "Groceries: milk: oat" gives
    // "Groceries" and "milk: oat".
    static const Expression separator(uR"((?i)^(.+?)(?: with body |: | [—-] (?!\d))(.+)$)"); // not "10 - 11"
    // Looked for in the would-be title only. A quote mark counts just where it opens a word, so
    // "Don't forget: milk" is still split.
    static const Expression code(uR"([{}()\[\]<>=$|`\\]|(?<!\S)["'])"); // "curl -H 'Accept: text/html' localhost"
    static const Expression sentenceEnd(uR"(\.\s+)"); // not that in "192.168.1.20"
    // A lone quote mark would pass for its own partner, and `sliced` would be asked for a length
    // of -1.
    const bool isQuoted = text.size() > 1 && (text.front() == u'"' || text.front() == u'\'');
    if (isQuoted && text.back() == text.front())
        text = text.sliced(1, text.size() - 2).trimmed();
    if (const qsizetype line = text.indexOf(u'\n'); line > 0) // a list keeps its lines
        return {text.first(line).trimmed(), text.sliced(line + 1).trimmed()};
    if (const auto parts = separator->match(text); parts.hasMatch() && !code->match(parts.captured(1)).hasMatch())
        return {parts.captured(1).trimmed(), parts.captured(2).trimmed()};
    // Only a long text gives up its first sentence as the title, without the full stop. A shorter
    // one becomes the title whole, with no body.
    const auto end = Text::isLongerThan(text, 80) ? sentenceEnd->match(text) : QRegularExpressionMatch();
    return end.hasMatch() ? Note{text.first(end.capturedStart()), text.sliced(end.capturedEnd())} : Note{text};
}

std::optional<Note> NoteWriteSkill::parseNote(const Utterance &command)
{
    // "Called Groceries and open it" takes more than to write down what was said.
    static const Phrase more = u"… (and|then|with !(body)|of (this|that|your)) …";
    static const Phrase reminder = u"remind me";
    auto match = command.takenBy(afterAColon);
    if (!match) {
        match = command.takenBy(withTitle);
        // Checked for the titled form only. After a colon, "and" or "then" is part of the content.
        if (more.whole(match.words("content"_L1)))
            return std::nullopt;
    }
    if (!match || reminder.in(match.words("content"_L1)))
        return std::nullopt;
    const Note note = splitTitleBody(command.asSaid(match.words("content"_L1).trimmed()));
    return note.title.isEmpty() ? std::nullopt : std::optional(note);
}

bool NoteWriteSkill::matches(const SkillContext &context) const
{
    return parseNote(context.command).has_value();
}

QCoro::Task<SkillReceipt> NoteWriteSkill::execute(SkillContext context) const
{
    SkillReceipt receipt{.skillId = id(), .hands = {u"domain"_s}};
    const auto [title, body] = parseNote(context.command).value_or(Note());
    using Outcome = MacActionResult::Status;
    // "Note: shopping list: milk" goes into the list that is there, but who wants "a new note" gets one.
    static const Phrase wantsNew = u"(create|new|another)";
    // Only the words before the first colon count, so "Note: buy a new kettle" does not ask for a
    // new note. Without a colon, `section` returns the whole request.
    const bool isNew = bool(wantsNew.in(context.command.request().section(u':', 0, 0)));
    auto writing =
        isNew ? MacProductivityService::notesCreate(title, body, {}) : MacProductivityService::notesWrite(title, body);
    const MacActionResult result = co_await std::move(writing);
    const bool isSaved = result.status == Outcome::Ok || result.status == Outcome::Partial;
    receipt.speak = isSaved ? u"Saved note \"%1\" in Notes."_s.arg(title) : u"Couldn't create that note."_s;
    receipt.chat = isSaved ? result.detail : "**Note not saved**\n\n"_L1 + result.detail;
    if (isSaved) {
        receipt.status = result.status == Outcome::Ok ? Status::Ok : Status::Partial;
    } else if (result.status == Outcome::Blocked) {
        // Other failures keep the status that a fresh receipt has.
        receipt.status = Status::Blocked;
    }
    receipt.evidence = {{u"title"_s, title},
                        {u"bodyLen"_s, QString::number(Text::count(body))},
                        {u"result"_s, Text::first(result.toolLine(), 120)}};
    receipt.tools = {u"notes_create"_s};
    co_return receipt;
}
