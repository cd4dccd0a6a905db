/*
 * Names a talk thread and condenses its last turns for the next one. The number of user turns
 * decides the kind, which picks the title of a thread without words. `handoffNote` makes the text
 * that a `Handoff` carries, and `handoffSystemBlock` wraps it for the prompt.
 */
#include "Voice/Talk/VoiceThreadPolicy.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

constexpr qsizetype notedTurns = 6;
constexpr qsizetype longestNote = 1800;
constexpr qsizetype longestNotedTurn = 400;

static QLatin1StringView speakerOf(const VoiceThreadPolicy::Turn &turn)
{
    // Any role but "user" and "note" is labelled as the assistant.
    return turn.role == "user"_L1 ? "You: "_L1 : turn.role == "note"_L1 ? "Note: "_L1 : "Vessa: "_L1;
}

static QString onOneLine(const QString &text)
{
    return text.trimmed().replace(u'\n', u' ');
}

VoiceThreadPolicy::Kind VoiceThreadPolicy::kind(int userTurns)
{
    // Two user turns are still a command, the third makes a conversation.
    return userTurns < 3 ? Kind::Command : Kind::Conversation;
}

QString VoiceThreadPolicy::title(const QString &firstUserUtterance, Kind kind)
{
    const QString line = onOneLine(firstUserUtterance);
    if (line.isEmpty())
        return kind == Kind::Conversation ? u"Conversation"_s : u"Quick command"_s;
    return Text::clipped(line, 48, 45);
}

QString VoiceThreadPolicy::handoffNote(const QList<Turn> &turns)
{
    QStringList lines;
    qsizetype total = 0;
    for (const Turn &turn : turns.last(std::min(turns.size(), notedTurns))) {
        const QString text = onOneLine(Text::first(turn.text, longestNotedTurn));
        if (text.isEmpty())
            continue;
        const QString line = speakerOf(turn) + text;
        total += Text::count(line);
        // The increment counts the newline that joins the lines. With turns of 400 characters each
        // line has 405, so the total reaches 1623 at the fourth and 2029 at the fifth, which ends
        // the note.
        if (total++ > longestNote)
            break;
        lines << line;
    }
    return lines.join(u'\n');
}

QString VoiceThreadPolicy::handoffSystemBlock(const Handoff &handoff)
{
    // One `arg` call fills all three places at once, so a "%2" within a title or note stays as it
    // is.
    return u"## TALK THREAD HANDOFF (do not mention this heading)\nPrevious thread “%1” (%2) closed after idle.\n"
           u"Pick up naturally if they refer to it.\n\n%3"_s.arg(handoff.previousTitle, Cases::rawValue(handoff.kind),
                                                                 handoff.note);
}
