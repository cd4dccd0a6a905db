#include "Hands/Skills/NoteWriteSkill.h"

#include "Desktop/Organizer/MacProductivityServiceNotes.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using Note = NoteWriteSkill::Note;
using Status = SkillReceipt::Status;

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

/// "Make a note of your last answer", or one "and send it to Ann", takes more than to write down what was said.
static bool isMeantLiterally(const QString &content)
{
    static const Expression reference(
        uR"((?i)^(?:this|that|it|these|those|everything|all of)\b|\b(?:this|that|your|the (?:last|previous|above)) (?:answer|reply|response|session|conversation|chat|page|article|thread|discussion|plan|output|error|file|summary|list)\b)");
    static const Expression furtherOrder(
        uR"((?i)[,.;]? (?:and|then|and then) (?:open|run|send|e?mail|text|post|share|commit|push|remind|tell|ask|start|set|show|fix)\b)"
        R"(|\band (?:then )?(?:put|add|copy|paste|write|list|include|link|attach|fill|move|save|pin) (?:(?:it|them|that)\b|.*\b(?:it|there|inside|below)$))");
    return !content.contains(reference) && !content.contains(furtherOrder);
}

bool NoteWriteSkill::belongsElsewhere(const QString &text)
{
    static const Expression place(
        uR"((?i)\b(?:to|into|in|on|onto|above|below|under|beside|before|behind|next to) (?:the|my|our|this|that|each|every|all)\b(?! notes)[^.!?]*$)");
    return text.contains(place);
}

std::optional<Note> NoteWriteSkill::parseNote(const WholeCommand &command)
{
    if (!command.mentions({u"note", u"jot"}))
        return std::nullopt;
#define NOTE \
    R"((?:(?:(?:create|make|write|add|save|take|start|leave)(?: me)? (?:(?:an?|another|quick|new|short|little) )*|(?:a )?(?:quick |new )?)note(?: (?:in|to) (?:(?:my|the|apple) )*notes)?))"
#define CONTENT "(.+)$"
// What people have to remember; "note field" and "a note to Bob" are something else.
#define ERRAND \
    R"((?=(?:buy|get|call|ring|pay|ask|check|e?mail|text|send|book|order|pick up|return|renew|bring|fix|update|review|talk to|meet|look (?:at|into)|try|read|remember)\b))"
    static const Expression withoutContent(
        uR"((?i)^(?:(?:(?:create|make|write|add|save|take|start)(?: me)? (?:a|another) )?(?:quick |new )*note|new note)$)");
    static const Expression withContent[] = {
        Expression(uR"((?is)^)" NOTE R"(,? (?:titled|called|named) )" CONTENT),
        Expression(
            uR"((?is)^(?:)" NOTE
            R"(|notes?|note to self|put this in (?:(?:my|apple) )?notes|jot (?:this )?down)(?::| -| —)\s*)" CONTENT),
        Expression(uR"((?is)^(?:create|make|write|add|save|take|leave) a note (?:that|saying) )" CONTENT),
        Expression(uR"((?is)^)" NOTE R"( about (?!(?:how|why|what|when|where|who|which)\b)((?:\S+ ?){1,5})$)"),
        Expression(uR"((?is)^(?:)" NOTE R"(|note to self),? (?:to )?)" ERRAND CONTENT),
        Expression(uR"((?is)^jot down (?:that )?(?!(?:the|a few|some|my|our|what|how|why)\b))" CONTENT),
        Expression(uR"((?is)^(?:put|save|add|write) (.+) in apple notes$)"),
    };
#undef NOTE
#undef CONTENT
#undef ERRAND
    if (command.is(withoutContent))
        return Note();
    for (const Expression &form : withContent) {
        const QString content = command.match(form).captured(1);
        if (content.isEmpty())
            continue;
        const bool followsColon = &form == &withContent[1]; // then all of it is content
        return (followsColon || !belongsElsewhere(content)) && isMeantLiterally(content)
            ? std::optional(splitTitleBody(content))
            : std::nullopt;
    }
    return std::nullopt;
}

bool NoteWriteSkill::matches(const SkillContext &context) const
{
    return parseNote(context.command).has_value();
}

QCoro::Task<SkillReceipt> NoteWriteSkill::execute(SkillContext context) const
{
    SkillReceipt receipt{.skillId = id(), .hands = {u"domain"_s}};
    const auto [title, body] = parseNote(context.command).value_or(Note());
    if (title.isEmpty()) {
        receipt.status = Status::Clarify;
        receipt.speak = u"What should I title the note?"_s;
        receipt.chat = u"Need a note title (e.g. \"Create a note called Ship plan\")."_s;
        receipt.tools = {u"note_clarify"_s};
        co_return receipt;
    }

    using Outcome = MacActionResult::Status;
    const MacActionResult result = co_await MacProductivityService::notesCreate(title, body, {});
    const bool isSaved = result.status == Outcome::Ok || result.status == Outcome::Partial;
    receipt.speak = isSaved ? u"Saved note \"%1\" in Notes."_s.arg(title) : u"Couldn't create that note."_s;
    receipt.chat = (isSaved ? u"**Note saved**"_s : u"**Note not saved**"_s) + u"\n\n• Title: "_s + title;
    if (!body.isEmpty())
        receipt.chat += u"\n• Body: "_s + Text::clipped(body, 200, 200);
    receipt.chat += "\n\n"_L1 + result.detail;
    if (isSaved) {
        receipt.status = result.status == Outcome::Ok ? Status::Ok : Status::Partial;
    } else if (result.status == Outcome::Blocked) {
        receipt.status = Status::Blocked;
    }
    receipt.chat += SkillReceipt::receiptFooter({{u"title"_s, title}});
    receipt.evidence = {{u"title"_s, title},
                        {u"bodyLen"_s, QString::number(Text::count(body))},
                        {u"result"_s, Text::first(result.toolLine(), 120)}};
    receipt.tools = {u"notes_create"_s};
    co_return receipt;
}
