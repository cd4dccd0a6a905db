#include "Language/AnswerReader.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

namespace {

bool isSpace(QChar c)
{
    return c.isSpace();
}

bool isBlank(QStringView text)
{
    return std::ranges::all_of(text, &isSpace);
}

/// The same words may be quoted, or wrapped elsewhere.
QString lettersOf(QString text)
{
    return text.removeIf([](QChar c) { return !c.isLetterOrNumber(); });
}

/// "SPE" may become the label "SPEAK:" with the next piece.
bool mayBeLabel(QStringView line)
{
    const auto isMark = [](QChar c) { return u" \t*#_>"_s.contains(c); };
    while (!line.isEmpty() && isMark(line.front()))
        line = line.sliced(1);
    while (!line.isEmpty() && isMark(line.back()))
        line.chop(1);
    return u"SPEAK"_s.startsWith(line) || u"CHAT"_s.startsWith(line);
}

/// Adds a piece. Brains tell redacted keys apart by numbers, as in "[redacted-3f2a9c]"; the user sees "[redacted]".
void append(QString &text, QStringView piece)
{
    static const Expression number(uR"((?<=\[redacted)-[0-9a-f]{6}(?=\]))");
    constexpr qsizetype longestBeginning = 16; // of such a mark, which may end in the piece
    const qsizetype start = std::max<qsizetype>(0, text.size() - longestBeginning);
    QString end = text.sliced(start);
    end += piece;
    text.truncate(start);
    text += end.remove(number);
}

} // namespace

void AnswerReader::add(QStringView piece)
{
    while (!piece.isEmpty() && !m_restIsForChat) {
        const qsizetype lineBreak = piece.indexOf(u'\n');
        const qsizetype length = lineBreak < 0 ? piece.size() : lineBreak + 1;
        append(m_line, piece.first(length));
        piece = piece.sliced(length);
        readLine();
    }
    if (m_display.isEmpty())
        piece = piece.sliced(std::ranges::find_if_not(piece, &isSpace) - piece.begin());
    if (m_restIsForChat)
        append(m_display, piece);
}

/// Reads the line anew whenever a piece makes it longer.
void AnswerReader::readLine()
{
    const bool isWhole = m_line.endsWith(u'\n');
    m_display.truncate(m_lineStart);
    m_spoken.truncate(m_spokenLineStart);
    CodeFences fences = m_fences;
    const bool isCode = fences.isFence(m_line) || fences.isOpen();

    static const Expression labelAtStart(uR"((?i)^[ \t*#_>]*+(SPEAK|CHAT)[ \t*_]*+:[*_]*+[ \t]*+)");
    const auto label = isCode ? QRegularExpressionMatch() : labelAtStart->match(m_line);
    const QStringView name = label.capturedView(1);
    // An ordinary line may begin with "Chat:" or "Speak:" too, unless the whole reply began with "Speak:".
    const bool hasBegun = m_hasSpokenPart || m_hasChatPart || !m_display.isEmpty();
    // In a list of chat rooms, "CHAT: for everyone" is no label: other words follow it.
    const bool isBare = label.hasMatch() && isBlank(QStringView(m_line).sliced(label.capturedEnd()));
    const bool isChat = (name == "CHAT"_L1 && (!hasBegun || m_hasSpokenPart || isBare))
        || (m_beginsWithSpeech && name.compare("CHAT"_L1, Qt::CaseInsensitive) == 0);
    const bool isSpeak = name == "SPEAK"_L1 || (!hasBegun && name.compare("SPEAK"_L1, Qt::CaseInsensitive) == 0);
    const bool isMarkOpen = !isWhole && label.capturedEnd() == m_line.size(); // its closing asterisks may follow
    if (isChat && !isMarkOpen)
        return beginChatPart(m_line.sliced(label.capturedEnd()));
    const bool isHeldBack = isChat || (!isWhole && !isCode && !isSpeak && mayBeLabel(m_line));
    if (isSpeak) {
        static const Expression chatInLine(uR"([*#_]*+\bCHAT[ \t*_]*+:[*_]*+)");
        const QString words = m_line.sliced(label.capturedEnd());
        const auto chat = chatInLine->match(words);
        m_spoken += words.first(chat.hasMatch() ? chat.capturedStart() : words.size());
        if (chat.hasMatch() && (isWhole || chat.capturedEnd() < words.size())) {
            m_hasSpokenPart = true;
            return beginChatPart(words.sliced(chat.capturedEnd()));
        }
    } else if (!isHeldBack && (hasBegun || !isBlank(m_line)) && !(m_hasChatPart && m_hasSpokenPart)) {
        m_display += m_line;
    }
    if (m_hasSpokenPart && !isSpeak)
        m_spoken += m_line;
    if (!isWhole)
        return;
    m_beginsWithSpeech |= isSpeak && !hasBegun;
    m_hasSpokenPart |= isSpeak;
    m_fences = fences;
    m_lineStart = m_display.size();
    m_spokenLineStart = m_spoken.size();
    m_line.clear();
}

void AnswerReader::beginChatPart(const QString &rest)
{
    if (!std::exchange(m_hasChatPart, true))
        m_display.clear();
    m_restIsForChat = m_hasSpokenPart;
    m_lineStart = m_display.size();
    m_line.clear();
    add(rest);
}

QString AnswerReader::shown() const
{
    return isBlank(m_display) ? m_spoken.trimmed() : m_display;
}

TurnAnswer AnswerReader::answer() const
{
    AnswerReader whole = *this;
    whole.add(u"\n");
    QString display = whole.m_display.trimmed();
    const QString spoken = whole.m_spoken.trimmed();
    if (!display.isEmpty() && whole.m_hasChatPart) {
        // What is more than a takeaway is shown too, such as a text that is read out.
        constexpr qsizetype longestTakeaway = 100;
        const bool isReadOut = spoken.size() > display.size() + longestTakeaway;
        const QString more = isReadOut ? spoken : spoken.section("\n\n"_L1, 1);
        if (!lettersOf(display).contains(lettersOf(more)))
            display += "\n\n"_L1 + more;
        // A question that is only spoken is added to the chat, so that it is known later what a "yes" is for.
        static const Expression sentenceEnd(uR"((?<=[.!?])\s+)");
        const QString asked = spoken.split(sentenceEnd).constLast();
        if (asked.endsWith(u'?') && !display.contains(u'?'))
            display += "\n\n"_L1 + asked;
    }
    return {.display = display.isEmpty() ? spoken : display,
            .spoken = whole.m_hasChatPart ? spoken : spoken.section("\n\n"_L1, 0, 0)};
}
