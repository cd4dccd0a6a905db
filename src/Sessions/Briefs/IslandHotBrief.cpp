/*
 * Writes the live sessions out as text for the language model and judges whether that text could
 * answer a given question. Each session has what its project is about and what it is doing now,
 * and the labels and rules in the text keep the two apart. The same distinction decides in isThin:
 * a question about the product needs the description, while for other questions a focus or
 * something that was said will do.
 */
#include "Sessions/Briefs/IslandHotBrief.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using SessionLine = IslandHotBrief::SessionLine;

static constexpr QStringView rules =
    u"## RULES FOR YOU (Vessa)\n"
    u"- Answer ONLY from this brief + prior chat.\n"
    u"- \"What is X about?\" / purpose / overview → use session **about** (whole product).\n"
    u"- \"What are we working on?\" / recent changes → use **focus** + u/a.\n"
    u"- Do NOT answer a product-identity question using only focus/recent diffs.\n"
    u"- If about is unknown: say you don't have a README blurb — don't invent features.\n"
    u"- No marketing fluff. Prefer concrete product description from about.\n"
    u"- Prefer NOW.focus only for follow-ups about current work (that/it/more on the bug).";

// A text that is present but empty counts as missing, here and wherever a field is judged.
static bool isThere(const std::optional<QString> &text)
{
    return text && !text->isEmpty();
}

static void addIfThere(QStringList &lines, QLatin1StringView label, const std::optional<QString> &text, qsizetype limit)
{
    if (isThere(text))
        lines << label + Text::clippedLine(*text, limit);
}

// A missing description is stated in so many words, so that the model does not make one up;
// missing snippets merely lose their line.
static QStringList blockOf(const SessionLine &session, int number)
{
    QStringList lines{
        u"%1. %2 · %3 · %4 · %5"_s.arg(QString::number(number), session.name, session.source, session.status,
                                       session.timeAgo),
        "   about: "_L1
            + (isThere(session.about) ? Text::clippedLine(*session.about, 160) : u"(unknown — do not invent)"_s),
        "   focus: "_L1 + Text::clippedLine(session.focus, 100)};
    addIfThere(lines, "   u: "_L1, session.userSnippet, 80);
    addIfThere(lines, "   a: "_L1, session.assistantSnippet, 80);
    return lines;
}

QString IslandHotBrief::renderForLLM(qsizetype maxChars, const QDateTime &now) const
{
    QStringList lines{u"ISLAND HOT BRIEF"_s, u"age_s: %1"_s.arg(generatedAt.msecsTo(now) / 1000),
                      u"sessions: %1"_s.arg(sessions.size())};
    // Must come before further lines are added, as it extends the one with the number of sessions.
    if (activeProject)
        lines.last() += u" · active: "_s + *activeProject;
    lines << u"\n## NOW (current workstream — NOT the whole product description)"_s
          << "- focus: "_L1 + (globalFocus.isEmpty() ? u"(none)"_s : Text::clippedLine(globalFocus, 160));
    addIfThere(lines, "- user_last: "_L1, lastUserChat, 140);
    addIfThere(lines, "- vessa_last: "_L1, lastVessaChat, 140);

    lines << u"\n## SESSIONS"_s << u"# about = whole app/repo purpose · focus = what we're hacking on this session"_s;
    // Numbers start at 1, since the count is raised before each block is made.
    for (int number = 0; const SessionLine &session : sessions)
        lines << blockOf(session, ++number);
    if (sessions.isEmpty())
        lines << u"(no hot coding sessions on the island)"_s;
    lines << QString() << rules.toString();
    return Text::clipped(lines.join(u'\n'), maxChars);
}

bool SessionLine::isNamedIn(const QString &text) const
{
    // A session "Night Deck" is found by "night deck" and by "night-deck".
    return Text::containsAny(text, {name.toLower(), name.toLower().replace(u' ', u'-')});
}

bool IslandHotBrief::namesProduct(const QString &text)
{
    return Text::containsAny(text, {u"brillhaven", u"brill haven"});
}

static bool looksLikeProductIdentityQuestion(const QString &text)
{
    return Text::containsAny(text,
                             {u"what is", u"what's", u"whats ", u"about", u"overview", u"purpose", u"does it do",
                              u"whole app", u"the project"});
}

bool IslandHotBrief::isThin(const QString &userText) const
{
    // Both isNamedIn and namesProduct expect lower case.
    const QString text = userText.toLower();
    // The placeholder `noFocus` fills the field but says nothing, so it does not count.
    const auto tellsSomething = [](const SessionLine &line) {
        return isThere(line.about) || (!line.focus.isEmpty() && line.focus != noFocus) || isThere(line.userSnippet);
    };
    const auto mentioned = std::ranges::find_if(sessions, [&text](const SessionLine &line) {
        // A session whose name contains "brill" is also meant when the text names the product in
        // either spelling, even if the session is called something longer. The first session that
        // matches is taken.
        return line.isNamedIn(text) || (line.name.toLower().contains("brill"_L1) && namesProduct(text));
    });
    // No session is named, so one that tells something is enough. With no sessions at all the
    // brief is thin.
    if (mentioned == sessions.end())
        return std::ranges::none_of(sessions, tellsSomething);
    // Focus and snippets do not help here, as they tell of the current work and not of the
    // product.
    if (looksLikeProductIdentityQuestion(text))
        return !isThere(mentioned->about);
    // For a session asked about by name, the agent's last words count too, which they do not in
    // the general case above.
    return !tellsSomething(*mentioned) && !isThere(mentioned->assistantSnippet);
}
