/*
 * Splits a text into plain words and notes which of them name agents, so that a query can be
 * weighed word by word. The constructor fills m_words and then m_agents, and the const methods
 * read both by word index. findName looks for a name, pointsAt judges the words around it, and
 * without blanks it out so that the others can be judged alone.
 */
#include "Sessions/Questions/SessionQuery.h"

#include "Language/Spelling.h"
#include "Platform/StableSort.h"
#include "Platform/Text.h"
#include "Sessions/LiveAgentKind.h"

using namespace Qt::StringLiterals;

// Words past the 200th are dropped, so no name or agent is found there.
static constexpr qsizetype mostWords = 200;

static constexpr QStringView prepositions[] = {u"in", u"on", u"into", u"inside", u"for", u"at"};
static constexpr QStringView articles[] = {u"the", u"my", u"our", u"that", u"this"};
static constexpr QStringView sessionNouns[] = {u"session", u"sessions", u"project", u"repo",     u"repository",
                                               u"folder",  u"agent",    u"agents",  u"terminal", u"window",
                                               u"tab",     u"chat",     u"card",    u"cli"};
static constexpr QStringView otherFillers[] = {
    u"a",      u"an",     u"it",     u"one",   u"other",   u"s",        u"to",     u"of",      u"with",    u"and",
    u"is",     u"please", u"called", u"named", u"branch",  u"live",     u"open",   u"running", u"working", u"current",
    u"active", u"latest", u"idle",   u"busy",  u"waiting", u"continue", u"resume", u"tell",    u"ask"};

struct SpokenAgent
{
    QString spoken, source;
};

/// The names of all agents, without blanks. The longest come first, as one name may hold another.
static QList<SpokenAgent> spokenAgents()
{
    QList<SpokenAgent> agents{{u"cursorcloud"_s, u"cursor-cloud"_s},
                              {u"t3code"_s, u"t3"_s},
                              {u"t3"_s, u"t3"_s},
                              {u"herdr"_s, u"herdr"_s},
                              {u"crewhall"_s, u"crewhall"_s},
                              {u"velmorabot"_s, u"velmora"_s},
                              {u"velmora"_s, u"velmora"_s}};
    for (const LiveAgentKind kind : LiveAgentKinds::supported) {
        const CodingAgent &agent = CodingAgents::of(kind);
        for (const QString &name : agent.queryTokens + agent.misheardAs) {
            // wordsOf turns hyphens and underscores into blanks, so a name that holds one could
            // never match.
            if (!name.contains(u'-') && !name.contains(u'_'))
                agents << SpokenAgent{QString(name).remove(u' '), agent.source};
        }
    }
    stableSort(agents, [](const SpokenAgent &agent) { return -agent.spoken.size(); });
    return agents;
}

SessionQuery::SessionQuery(const QString &text) : m_words(wordsOf(text).mid(0, mostWords))
{
    static const auto &agents = *new QList<SpokenAgent>(spokenAgents());
    for (const auto &[spoken, source] : agents) {
        for (const Span span : find(spoken)) {
            // Words that a longer name has taken are not given to a shorter one. In "t3 code" the
            // entry "t3code" takes words 0 and 1, and "t3" then finds word 0 taken.
            if (!isAgentWord(span.begin))
                m_agents << Agent{span, source};
        }
    }
}

QStringList SessionQuery::wordsOf(const QString &text)
{
    QString words = Spelling::inOneSpelling(text.toLower());
    for (QChar &character : words) {
        if (!character.isLetterOrNumber() && !character.isMark())
            character = u' ';
    }
    return words.split(u' ', Qt::SkipEmptyParts);
}

// From each word on, it takes whole words off the front of the name until nothing is left. For
// "seedlist" and the words "seed" and "list", the rest shrinks to "list" and then to nothing,
// which gives the span 0 to 2. The single word "seedling" doesn't match.
QList<SessionQuery::Span> SessionQuery::find(QStringView joined) const
{
    QList<Span> spans;
    // An empty name would otherwise give an empty span at every word.
    if (joined.isEmpty()) // a folder may be called "~"
        return spans;
    for (qsizetype begin = 0; begin < m_words.size(); ++begin) {
        QStringView rest = joined;
        qsizetype end = begin;
        while (!rest.isEmpty() && end < m_words.size() && rest.startsWith(m_words[end]))
            rest = rest.sliced(m_words[end++].size());
        if (rest.isEmpty())
            spans << Span{begin, end};
    }
    return spans;
}

QList<SessionQuery::Span> SessionQuery::findName(const QStringList &name) const
{
    QList<Span> spans = find(name.join(QString()));
    // A project may be called "chat" or "codex". Alone, such a word keeps its usual meaning.
    spans.removeIf([this](Span span) {
        bool isAgent = true;
        bool isFiller = true;
        for (qsizetype index = span.begin; index < span.end; ++index) {
            isAgent &= isAgentWord(index);
            isFiller &= !isAgentWord(index) && !isOtherWord(index);
        }
        // Such a name counts only where another agent is named and a preposition leads to it. A
        // project "chat" is found in "herdr in chat" but not in "herdr in the chat", as a filler
        // needs the preposition right before it. A project "t3" is found in "herdr in the t3" too.
        return (isAgent || isFiller)
            && !(followsPreposition(span) && without(span).namesAgent()
                 && (isAgent || Text::isAmong(m_words[span.begin - 1], prepositions)));
    });
    return spans;
}

bool SessionQuery::isAgentWord(qsizetype index) const
{
    return std::ranges::any_of(
        m_agents, [index](const Agent &agent) { return index >= agent.span.begin && index < agent.span.end; });
}

bool SessionQuery::isOtherWord(qsizetype index) const
{
    // An index outside the list gives an empty string and so false, which lets pointsAt ask about
    // the neighbours of a span at either end of the text.
    const QString word = m_words.value(index);
    return !word.isEmpty() && !isAgentWord(index) && !Text::isAmong(word, prepositions)
        && !Text::isAmong(word, articles) && !Text::isAmong(word, sessionNouns) && !Text::isAmong(word, otherFillers);
}

bool SessionQuery::followsPreposition(Span span) const
{
    // One article is skipped: for "in the lantern" it looks two words back. At the start of the
    // text the index turns negative and finds nothing, so a true result means that
    // m_words[span.begin - 1] exists.
    const qsizetype before = span.begin - (Text::isAmong(m_words.value(span.begin - 1), articles) ? 2 : 1);
    return Text::isAmong(m_words.value(before), prepositions);
}

bool SessionQuery::pointsAt(Span span) const
{
    // With a strange word beside it, it may be a part of the name of a project that is not there.
    if (isOtherWord(span.begin - 1) || isOtherWord(span.end))
        return false;
    const bool namesPlace = Text::isAmong(m_words.value(span.end), sessionNouns) || isAgentWord(span.end);
    // "Fix the tests in harbor" and "work on docs in harbor" are for harbor, whether or not that is there.
    for (qsizetype index = span.end; !namesPlace && index < m_words.size(); ++index) {
        // An "in" after "to" doesn't count against the name.
        if (m_words[index] == "to"_L1)
            break;
        if (m_words[index] == "in"_L1 && !isAgentWord(index + 1))
            return false;
    }
    // "In lantern" is enough, but "in the lantern" needs a session noun or an agent after it.
    return namesPlace || (followsPreposition(span) && !Text::isAmong(m_words[span.begin - 1], articles));
}

SessionQuery SessionQuery::without(Span span) const
{
    SessionQuery rest = *this;
    // The words are blanked, not taken out, so spans found in this query fit the result as well.
    std::fill(rest.m_words.begin() + span.begin, rest.m_words.begin() + span.end, QString());
    rest.m_agents.removeIf(
        [span](const Agent &agent) { return agent.span.begin < span.end && agent.span.end > span.begin; });
    return rest;
}

QString SessionQuery::firstSource() const
{
    // m_agents is ordered by the length of the names, not by their place in the text, so the first
    // has to be searched for.
    const auto first = std::ranges::min_element(m_agents, {}, [](const Agent &agent) { return agent.span.begin; });
    return first == m_agents.cend() ? QString() : first->source;
}

LiveAgentKind SessionQuery::kind() const
{
    return LiveAgentKinds::fromRawValue(firstSource()).value_or(LiveAgentKind::Other);
}

bool SessionQuery::allowsAgentOf(const AgentSession &card) const
{
    if (m_agents.isEmpty())
        return true;
    const QString source = firstSource();
    const auto kind = LiveAgentKinds::fromRawValue(source);
    // If the source is no live kind, the card's source need only begin with it.
    return kind ? LiveAgentKinds::fromSource(card.source) == kind : card.source.startsWith(source);
}

QStringList SessionQuery::otherWords() const
{
    QStringList words;
    for (qsizetype index = 0; index < m_words.size(); ++index) {
        if (isOtherWord(index))
            words << m_words[index];
    }
    return words;
}
