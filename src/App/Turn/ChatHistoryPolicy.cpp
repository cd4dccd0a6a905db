/*
 * Builds the chat history that goes to the model with a question, within a token budget.
 * `entriesOf` turns earlier texts and chat lines into entries whose roles alternate, each in full
 * and in brief. A cut then splits them in three: those before `first` are left out, those from
 * there up to `whole` go in brief, the rest in full. The cut of the last call is kept while it
 * `fits`, so that the beginning of the history stays the same; otherwise `cutAnew` makes one,
 * which is returned in `History`.
 */
#include "App/Turn/ChatHistoryPolicy.h"

#include "Agent/Loop/SmallPrompt.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Platform/Text.h"
#include "Voice/Brains/PromptFitPolicy.h"

using namespace ChatHistoryPolicy;
using namespace Qt::StringLiterals;
using Role = OrchestratorChatMessage::Role;

namespace {

constexpr int mostTokens = 20'000;
constexpr int tokensBeside = 1000; // for instructions, state and question; tools and answer have half of a small window
constexpr qsizetype mostLines = 72; // fewer than the chat keeps, or its own limit would move the beginning each time
constexpr qsizetype linesAfterCut = 48;
constexpr qsizetype briefLength = 300;
constexpr qsizetype gistLength = 80; // of an answer, for a small window: what the user said is more worth there

struct Entry
{
    QUuid line;
    qsizetype linesFromEnd = 0; ///< as the chat counts them, with its notes about cards
    BrainMessage::Role role = BrainMessage::Role::User;
    QString text;
    QString brief;
    QStringList imagePaths = {};
};

bool isBlank(const QString &text)
{
    return text.isEmpty() || text == OrchestratorChatMessage::placeholder;
}

// Tells the lines at the chat's end that the running question has already put there; system lines
// among them count too. A user or assistant line with notes doesn't. `question` has to be trimmed,
// as the line's text is.
bool belongsToRunningTurn(const OrchestratorChatMessage &line, const QString &question)
{
    const QString text = line.text.trimmed();
    switch (line.role) {
    case Role::User: return line.notes.isEmpty() && text.compare(question, Qt::CaseInsensitive) == 0;
    case Role::Assistant: return isBlank(text) && line.notes.isEmpty();
    case Role::System: break;
    }
    return true;
}

/// User and assistant take turns, as some models know nothing else.
void append(QList<Entry> &entries, Entry entry)
{
    // A joined entry keeps the id and `linesFromEnd` of its first part, so a cut can't fall inside
    // it.
    if (entries.isEmpty() || entries.constLast().role != entry.role) {
        entries << entry;
        return;
    }
    entries.last().text += "\n\n"_L1 + entry.text;
    entries.last().brief += "\n\n"_L1 + entry.brief;
    entries.last().imagePaths += entry.imagePaths;
}

QString noteOf(const QString &text)
{
    return u"[Note by Brillhaven: %1]"_s.arg(text);
}

/// Puts an answer's notes behind the question before it: among its own words, the brain would imitate them.
void appendNotes(QList<Entry> &entries, const OrchestratorChatMessage &answer, qsizetype linesFromEnd)
{
    QStringList notes = answer.notes;
    if (answer.isFailure)
        notes << failureNote.toString();
    if (notes.isEmpty())
        return;
    const QString note = noteOf(notes.join("; "_L1));
    // As roles alternate, the entry before the last answer is its question. If the answer had no
    // words, the question itself is last, and the note joins it through `append`.
    const bool isAnswered = entries.size() > 1 && entries.constLast().role == BrainMessage::Role::Assistant;
    if (!isAnswered)
        return append(entries, {.line = answer.id, .linesFromEnd = linesFromEnd, .text = note, .brief = note});
    Entry &question = entries[entries.size() - 2];
    question.text += "\n\n"_L1 + note;
    question.brief += "\n\n"_L1 + note;
}

QList<Entry> entriesOf(const Chat &chat)
{
    QList<Entry> entries;
    const auto answerLength = RivuderoToolLoop::needsSmallPrompt(chat.window) ? gistLength : briefLength;
    qsizetype linesFromEnd = chat.earlier.size() + chat.lines.size();
    for (const auto &[role, text] : chat.earlier) {
        const bool isNote = role == "note"_L1;
        const bool isAnswer = role == "assistant"_L1;
        const QString brief = Text::clipped(text, isAnswer ? answerLength : briefLength);
        // The id is computed from the place among the entries: the same place gives the same id at
        // the next call, so `placeOf` can find the cut again.
        append(entries,
               {.line = QUuid::createUuidV5(QUuid(), QString::number(entries.size())),
                .linesFromEnd = linesFromEnd--,
                .role = isAnswer ? BrainMessage::Role::Assistant : BrainMessage::Role::User,
                .text = isNote ? noteOf(text) : text,
                .brief = isNote ? noteOf(brief) : brief});
    }
    // One too many, as the loop counts down before it uses the number: of ten lines the first gets
    // 10 and the last 1. System lines are skipped but counted.
    linesFromEnd = chat.lines.size() + 1;
    for (const OrchestratorChatMessage &line : chat.lines) {
        --linesFromEnd;
        if (line.role == Role::System)
            continue;
        // Beneath a failure stands what the brain had begun.
        if (const QString said = (line.isFailure ? line.below : line.text).trimmed(); !isBlank(said)) {
            const QString brief = Text::clipped(said, line.role == Role::User ? briefLength : answerLength);
            append(entries,
                   {.line = line.id,
                    .linesFromEnd = linesFromEnd,
                    .role = line.role == Role::User ? BrainMessage::Role::User : BrainMessage::Role::Assistant,
                    .text = ChatTurnOrigins::fencedHistoryLine(said, line.origin, line.id),
                    .brief = ChatTurnOrigins::fencedHistoryLine(brief, line.origin, line.id),
                    .imagePaths = line.imagePaths});
        }
        appendNotes(entries, line, linesFromEnd);
    }
    // The assistant has spoken first, but services want the user to begin.
    if (!entries.isEmpty() && entries.constFirst().role == BrainMessage::Role::Assistant) {
        const QString note = noteOf(u"you spoke first."_s);
        entries.prepend({.line = entries.constFirst().line,
                         .linesFromEnd = entries.constFirst().linesFromEnd,
                         .text = note,
                         .brief = note});
    }
    return entries;
}

/// The places of a cut among the entries.
struct Places
{
    qsizetype first, whole;
};

qsizetype placeOf(const QUuid &line, const QList<Entry> &entries)
{
    // A cut that was never made, or whose line has gone, counts from the beginning; `fits` then
    // judges whether that is too much.
    const auto found = std::ranges::find(entries, line, &Entry::line);
    return line.isNull() || found == entries.end() ? 0 : found - entries.begin();
}

/// Cuts off half of what there is room for, so that the next cut is far away. A small prompt has other tools for each
/// question, so all behind them is re-read anyway, and the room is used.
Places cutAnew(const QList<Entry> &entries, int room, bool isSmall)
{
    const qsizetype least = std::max<qsizetype>(0, entries.size() - 2); // "it" is in the last exchange
    // Walks back from `place` while the tokens last and the lines are at most 48 from the end. The
    // last two entries are taken whatever they cost, but their cost is deducted.
    const auto reach = [&](qsizetype place, int tokens, QString Entry::*text) {
        while (place > least || (place > 0 && entries[place - 1].linesFromEnd <= linesAfterCut)) {
            tokens -= PromptFitPolicy::tokens(entries[place - 1].*text);
            if (tokens < 0 && place <= least)
                break;
            --place;
        }
        return place;
    };
    Places places;
    // With room for 9600 tokens, 3200 go to full texts and 1600 to brief ones, 4800 in all; a
    // small prompt gives the brief ones 6400 and so uses all 9600.
    places.whole = reach(entries.size(), room / 3, &Entry::text);
    places.first = reach(places.whole, isSmall ? room * 2 / 3 : room / 6, &Entry::brief);
    // Moves on to a user's entry, but doesn't give up the last exchange for it. `first` may
    // overtake `whole` here, which is then moved along.
    while (places.first < least && entries[places.first].role != BrainMessage::Role::User)
        ++places.first;
    places.whole = std::max(places.whole, places.first);
    return places;
}

bool fits(const QList<Entry> &entries, Places places, int room)
{
    for (qsizetype place = places.first; place < entries.size(); ++place)
        room -= PromptFitPolicy::tokens(place < places.whole ? entries[place].brief : entries[place].text);
    // By lines, a cut made at 48 lasts for 24 further lines, until its first entry is more than 72
    // from the end. An empty history fits, which spares `cutAnew` an empty list.
    return entries.isEmpty() || (room >= 0 && entries[places.first].linesFromEnd <= mostLines);
}

} // namespace

QStringList ChatHistoryPolicy::imagePathsOf(const QList<OrchestratorChatMessage> &chat, const QString &question)
{
    const auto line = std::find_if(chat.crbegin(), chat.crend(), [&question](const OrchestratorChatMessage &line) {
        return line.role == Role::User && line.text.trimmed() == question.trimmed();
    });
    return line == chat.crend() ? QStringList() : line->imagePaths;
}

History ChatHistoryPolicy::orchestratorChatHistoryForLLM(Chat chat, const QString &excludingUserText,
                                                         const LoadImages &load)
{
    // The question goes to the model separately and would otherwise stand there twice.
    while (!chat.lines.isEmpty() && belongsToRunningTurn(chat.lines.constLast(), excludingUserText.trimmed()))
        chat.lines.removeLast();

    const QList<Entry> entries = entriesOf(chat);
    // A window of 32,000 leaves 9600 (three tenths), one of 4000 leaves 1000 (half, less 1000),
    // and one of 200,000 is held to 20,000. Without a known window, the upper limit holds.
    const int room =
        chat.window > 0 ? std::min({mostTokens, chat.window * 3 / 10, chat.window / 2 - tokensBeside}) : mostTokens;
    History history{.cut = chat.cut};
    Places places{placeOf(chat.cut.first, entries), placeOf(chat.cut.whole, entries)};
    if (!fits(entries, places, room)) {
        places = cutAnew(entries, room, RivuderoToolLoop::needsSmallPrompt(chat.window));
        history.cut = {entries[places.first].line, entries[places.whole].line};
    }

    qsizetype pictured = -1;
    for (qsizetype place = places.first; place < entries.size(); ++place) {
        const Entry &entry = entries[place];
        history.messages << BrainMessage{entry.role, place < places.whole ? entry.brief : entry.text};
        if (entry.role == BrainMessage::Role::User && !entry.imagePaths.isEmpty())
            pictured = place;
    }
    // Pictures are loaded for the latest user entry that has some, and for no other. The messages
    // begin at `places.first`, hence the subtraction.
    if (pictured >= 0)
        history.messages[pictured - places.first].images = load(entries[pictured].imagePaths);
    return history;
}

QList<BrainMessage> ChatHistoryPolicy::priorMessagesForTurn(QList<BrainMessage> history,
                                                            const std::optional<VoiceThreadPolicy::Handoff> &handoff)
{
    if (handoff && !handoff->note.isEmpty()) {
        // The assistant's "Understood." ends the history on its side, so that the user's question
        // can follow without breaking the turns. Without a handoff, or with an empty note, the
        // history is returned as it came.
        history << BrainMessage{.text = VoiceThreadPolicy::handoffSystemBlock(*handoff)}
                << BrainMessage{BrainMessage::Role::Assistant, u"Understood."_s};
    }
    return history;
}
