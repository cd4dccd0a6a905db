#include "Hands/Skills/NoteWriteSkill.h"

#include "Desktop/Organizer/MacProductivityServiceNotes.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using Note = NoteWriteSkill::Note;
using Status = SkillReceipt::Status;

// What people have to remember; "note field" and "a note to Bob" are something else.
#define AN_ERRAND                                                                                                      \
    "?(buy|get|call|ring|pay|ask|check|email|e-mail|text|send|book|order|pick up|return|renew|bring|fix|update|review" \
    "|talk to|meet|look (at|into)|try|read|remember)"

static const Phrase withoutContent = u"[(create|make|write|add|save|take|start) [me] (a|another)] [quick] [new] note";
static const Phrase afterAColon =
    u"({note}|note[s]|note to self|put this in [my|apple] notes|jot [this] down)(:| \\-| —) {content}";
static const Phrase withContent[] = {
    u"{note} (titled|called|named) {content}",
    u"(create|make|write|add|save|take|leave) a note (that says|saying|that) {content}",
    u"{note} about !({asks}) {content:5}",
    (u"({note}|note to self) [to] " AN_ERRAND " {content}"),
    u"jot down [that] !(the|a few|some|my|our|what|how|why) {content}",
    u"(put|save|add|write) {content} in apple notes",
};
#undef AN_ERRAND

/// "Make a note of your last answer", or one "and send it to Ann", takes more than to write down what was said.
static bool isMeantLiterally(const QString &content)
{
    static const Phrase reference = u"(this|that|it|these|those|everything|all of)";
    static const Phrase others[] = {
        (u"(this|that|these|those|your|(the|my|our) (last|latest|previous|above) [{number}]) (answer|reply|response|session"
         "|conversation|chat|page|article|thread|discussion|plan|output|error|file|summary|list|prompt|question|message"
         "|commit)[s]"),
        u"(and|then) (open|run|send|email|e-mail|text|post|share|commit|push|remind|tell|ask|start|set|show|fix)",
        u"and [then] {put} (it|them|that)",
        u"remind me",
        u"(set|start) (a|an|another) [{name:4}] (timer|alarm|countdown)",
        u"and [also] {whats}",
    };
    static const Phrase putInside = u"… and [then] {put} … (it|there|inside|below)";
    return !reference.atStart(content) && !Phrase::in(others, content) && !putInside.whole(content);
}

/// "The meeting moved to Friday. What's on my calendar then?" Questions may also be all that the note holds.
static bool endsWithAQuestion(const QString &content)
{
    static const Phrase question =
        u"[and|so|but] ({asks}|{whats}|is|are|am|do|does|did|can|could|will|would|have|has) …";
    const QList<Utterance> sentences = Utterance::sentencesOf(content);
    return sentences.size() > 1 && content.trimmed().endsWith(u'?') && content.count(u'?') == 1
        && question.whole(sentences.last().said());
}

static Note splitTitleBody(QString text)
{
    static const Phrase framed = u"[about] {title} [in [apple] notes]";
    static constexpr QStringView separators[] = {u" with body ", u" — ", u" - ", u": "};
    static const Expression sentenceEnd(uR"(\.\s+)"); // not that in "192.168.1.20"
    static const Expression code(uR"([{}()\[\]<>=$|`\\]|(?<!\S)["'])"); // "curl -H 'Accept: text/html' localhost"
    const bool isQuoted = text.size() > 1 && (text.front() == u'"' || text.front() == u'\'');
    if (isQuoted && text.back() == text.front())
        text = text.sliced(1, text.size() - 2).trimmed();
    if (const qsizetype line = text.indexOf(u'\n'); line > 0) // a list keeps its lines
        return {text.first(line).trimmed(), text.sliced(line + 1).trimmed()};
    std::optional<Note> split; // at the first of them: "shopping list: milk - the oat one"
    for (const QStringView separator : separators) {
        const qsizetype at = text.indexOf(separator, 0, Qt::CaseInsensitive), end = at + separator.size();
        const bool isRange =
            at > 0 && end < text.size() && text[at - 1].isDigit() && text[end].isDigit(); // "10:30 - 11"
        const QString title = text.first(std::max<qsizetype>(at, 0)).trimmed();
        if (!title.isEmpty() && !isRange && !code->match(title).hasMatch()
            && (!split || title.size() < split->title.size()))
            split = {title, text.sliced(end).trimmed()};
    }
    if (split)
        return *split;
    text = Utterance(text).asSaid(framed.whole(text).words("title"_L1).trimmed());
    const auto end = Text::isLongerThan(text, 80) ? sentenceEnd->match(text) : QRegularExpressionMatch();
    return end.hasMatch() ? Note{text.first(end.capturedStart()), text.sliced(end.capturedEnd())} : Note{text};
}

bool NoteWriteSkill::belongsElsewhere(const QString &text)
{
    static const Phrase place =
        u"(to|into|in|on|onto|above|below|under|beside|before|behind) (the|my|our|this|that|each|every|all) !(notes)";
    const auto found = place.in(text);
    return found && !text.sliced(found.end()).contains(". "_L1);
}

std::optional<Note> NoteWriteSkill::parseNote(const Utterance &command)
{
    if (command.takenBy(withoutContent))
        return Note();
    // "Called Groceries and add milk" is to be done now, and so may be "to buy milk then delete the old one".
    static const Phrase moreToDo = u"(and|then) ({put}|delete|remove|close)";
    // All that follows a colon is content.
    auto match = command.takenBy(afterAColon);
    bool isElsewhere = false;
    if (!match) {
        match = command.takenBy(withContent);
        isElsewhere = belongsElsewhere(match.words("content"_L1)) || moreToDo.in(match.words("content"_L1));
    }
    const QString content = command.asSaid(match.words("content"_L1).trimmed());
    if (content.isEmpty() || isElsewhere || !isMeantLiterally(content) || endsWithAQuestion(content))
        return std::nullopt;
    return splitTitleBody(content);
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
    // "Note: shopping list: milk" goes into the list that is there, but who wants "a new note" gets one.
    static const Phrase wantsNew = u"(create|new|another)";
    const bool isNew = bool(wantsNew.in(context.command.request().section(u':', 0, 0)));
    auto writing =
        isNew ? MacProductivityService::notesCreate(title, body, {}) : MacProductivityService::notesWrite(title, body);
    const MacActionResult result = co_await std::move(writing);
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
