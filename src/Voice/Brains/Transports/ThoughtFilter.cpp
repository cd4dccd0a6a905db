/*
 * Separates a model's thoughts from its answer while the text arrives in pieces of any length.
 * Each piece joins the held text, and a loop moves through the states: look for a begin mark, drop
 * thoughts up to an end mark, pass on the answer. An end mark without a begin mark turns what was
 * already said into thoughts, and the caller is told to restart. finish() hands over what is still
 * held at the end.
 */
#include "Voice/Brains/Transports/ThoughtFilter.h"

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

constexpr struct
{
    QStringView begin, end;
} marks[] = {{u"<think>", u"</think>"},
             {u"<thinking>", u"</thinking>"},
             {u"<thought>", u"</thought>"},
             {u"<reasoning>", u"</reasoning>"},
             {u"<seed:think>", u"</seed:think>"},
             {u"◁think▷", u"◁/think▷"},
             {u"[THINK]", u"[/THINK]"},
             {u"<|START_THINKING|>", u"<|END_THINKING|>"},
             {u"<|begin_of_thought|>", u"<|end_of_thought|>"},
             {u"<unused94>", u"<unused95>"},
             {u"<|channel>thought", u"<channel|>"},
             {u"<|channel|>analysis<|message|>", u"<|channel|>final<|message|>"}};

// The longest end mark, in the last row, has 11 + 5 + 11 characters. This bounds how far back the
// searches go, so it has to grow with the table.
constexpr qsizetype longestMark = 27;

struct Place
{
    qsizetype begin = -1;
    qsizetype end = -1;
};

// Takes the earliest end mark of any row, so thoughts needn't end with the partner of the mark
// that began them.
Place endOfThoughts(const QString &text, qsizetype from = 0)
{
    Place first;
    for (const auto &mark : marks) {
        const qsizetype at = text.indexOf(mark.end, from, Qt::CaseInsensitive);
        if (at >= 0 && (first.begin < 0 || at < first.begin))
            first = {at, at + mark.end.size()};
    }
    return first;
}

/// How many of the last characters may be the beginning of a mark.
qsizetype openEnd(const QString &text)
{
    // Sizes stop one short of a whole mark, which endOfThoughts() finds. A text that ends in [/TH
    // gives 4.
    qsizetype longest = 0;
    for (const auto &mark : marks) {
        for (qsizetype size = std::min(text.size(), mark.end.size() - 1); size > longest; --size) {
            if (text.endsWith(mark.end.first(size), Qt::CaseInsensitive))
                longest = size;
        }
    }
    return longest;
}

/// An answer may speak about such a mark, in quotes or code.
bool isQuoted(const QString &text, const Place &mark)
{
    // A mark counts as quoted right behind a quote character, or after an odd number of code
    // fences, when one is still open.
    constexpr QStringView quotes = u"`\"'“‘";
    const bool isInQuotes = mark.begin > 0 && quotes.contains(text[mark.begin - 1]);
    return isInQuotes || QStringView(text).first(mark.begin).count(u"```") % 2 == 1;
}

qsizetype firstVisible(const QString &text)
{
    const auto found = std::ranges::find_if(text, [](QChar c) { return !c.isSpace(); });
    return found - text.begin();
}

} // namespace

/// Decides whether the held text begins with thoughts. False while there is too little of it.
bool ThoughtFilter::begin()
{
    const QString text = m_held.sliced(firstVisible(m_held));
    if (text.isEmpty())
        return false;
    for (const auto &mark : marks) {
        if (text.startsWith(mark.begin, Qt::CaseInsensitive)) {
            m_held = text.sliced(mark.begin.size());
            m_state = State::Thinking;
            return true;
        }
        // [THI may yet become [THINK], so this waits for more.
        if (mark.begin.startsWith(text, Qt::CaseInsensitive))
            return false;
    }
    if (m_hasThought)
        m_held = text;
    m_state = m_beginsInThoughts && !m_hasThought ? State::Undecided : State::Speaking;
    return true;
}

bool ThoughtFilter::leaveThoughts()
{
    // Resumes 27 characters before the end of what was searched, at 73 after 100 held characters,
    // so a mark split between pieces is still found.
    Place mark = endOfThoughts(m_held, m_searched);
    while (m_state == State::Undecided && mark.begin >= 0 && isQuoted(m_held, mark))
        mark = endOfThoughts(m_held, mark.end);
    // Searching all of it again for each piece would take ever longer.
    m_searched = mark.begin < 0 ? std::max<qsizetype>(m_held.size() - longestMark, 0) : 0;
    if (mark.begin < 0)
        return false;
    m_hasUnmarkedBeginning |= m_state == State::Undecided;
    m_held.remove(0, mark.end);
    m_hasThought = true;
    m_state = State::Beginning;
    return true;
}

ThoughtFilter::Words ThoughtFilter::add(const QString &piece)
{
    m_held += piece;
    Words words;
    while (!m_held.isEmpty()) {
        if (m_state == State::Beginning) {
            if (!begin())
                break;
        } else if (m_state != State::Speaking) {
            if (!leaveThoughts())
                break;
        } else if (m_hasThought) {
            words.text += std::exchange(m_held, {});
        } else {
            // No thought was marked so far, yet an end mark would show that all of this was one.
            // The last 27 said characters are searched along with the held ones; with 50 said,
            // seen is 23, which is added back to the positions for the check on quotes.
            const qsizetype seen = m_said.size() - std::min(m_said.size(), longestMark);
            const QString text = m_said.sliced(seen) + m_held;
            Place mark = endOfThoughts(text);
            while (mark.begin >= 0 && isQuoted(m_said.first(seen) + text, {seen + mark.begin, seen + mark.end}))
                mark = endOfThoughts(text, mark.end);
            if (mark.begin >= 0) {
                m_held = text.sliced(mark.end);
                m_hasThought = m_hasUnmarkedBeginning = true;
                m_state = State::Beginning;
                // A restart is only needed if some of the thoughts were already passed on.
                words = {{}, !m_said.isEmpty()};
                m_said.clear();
                continue;
            }
            const QString sure = m_held.chopped(std::min(openEnd(text), m_held.size()));
            words.text += sure;
            m_said += sure;
            m_held.remove(0, sure.size());
            // The kept tail needs more text to be judged; without this the loop would go round on
            // it forever.
            break;
        }
    }
    return words;
}

QString ThoughtFilter::finish()
{
    // Amid thoughts this is everything since they began, because leaveThoughts() removes nothing
    // until it finds a mark. ReplyDraft::complete() decides whether to show it.
    const QString rest = std::exchange(m_held, {});
    return m_hasThought && firstVisible(rest) == rest.size() ? QString() : rest;
}
