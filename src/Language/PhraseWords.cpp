/*
 * Gives a "{name}" in a phrase form the regular expression of what it takes. pattern() looks
 * through the ready expressions, then the word lists, then the names of coding agents. Word lists
 * are forms themselves: Phrase::partPattern() compiles them and comes back to pattern() for the
 * names inside, so lists may build on each other but must not form a circle. An unknown name
 * yields an empty string, which the compiler of forms takes as a slot for free words.
 */
#include "Language/PhraseWords.h"

#include "Language/Phrase.h"
#include "Settings/CodingAgent.h"

using namespace Qt::StringLiterals;

namespace {

struct List
{
    // A Phrase drops the hyphens when it names the group of a slot: "{user-folder}" is read as
    // "userfolder".
    QStringView name;
    QStringView words; ///< a form, which may have other lists
};

// Alternatives are tried from left to right. "city" takes up to three words and checks each
// against "no-city" first: of "Las Vegas tomorrow" it takes two, since "tomorrow" is in that list.
// The check ends at a word's end, so the "to" in it does not keep out "Tokyo".
constexpr List lists[] = {
    {u"machine", u"mac|computer|machine|laptop|pc|box|host|system"},
    {u"another", u"[yet] another|one more|(a|an|one) [brand] {fresh}"},
    {u"fresh", u"new|second|third|fresh|separate|different|extra|additional"},
    {u"agent-windows", u"terminals|tabs|sessions|agents|(terminal|shell|agent) windows"},
    {u"user-folder", u"desktop|documents|downloads"},
    {u"asks", u"what|when|where|who|which|whose|why|how"},
    {u"whats", u"what('s|s| is)"},
    {u"weekday", u"(mon|tues|wednes|thurs|fri|satur|sun)day"},
    {u"control", u"button[s]|field[s]|check-box[es]|menu[s]|menu item[s]|tab[s]|link[s]|control[s]|dropdown[s]"},
    {u"media", u"music|song[s]|track[s]|playlist|podcast|album|radio|video|playback|musik|lied|titel"},
    {u"month",
     u"jan[uary]|feb[ruary]|mar[ch]|apr[il]|may|jun[e]|jul[y]|aug[ust]|sep[t|tember]|oct[ober]|nov[ember]|dec[ember]"},
    {u"number", u"one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve"},
    {u"show-me", u"(show|tell|give) [me]|what('s|s| is| are)"},
    {u"ordinal",
     u"first|second|third|fourth|fifth|sixth|seventh|eighth|ninth|tenth|eleventh|twelfth"
     "|(thir|four|fif|six|seven|eigh|nine)teenth|twentieth|thirtieth"},
    {u"errands", u"(timer|reminder|alarm|countdown)[s]"},
    {u"go-ahead", // with what was spoken of before
     u"do (it|that|this|all)|ship (it|that)|carry (it|that) out|go (ahead|for it)|make it so|get it done|run with it"
     "|take it away|have at it|execute"},
    {u"go-on", u"continue|resume|carry on|keep going|go on"},
    {u"last-answer", u"your [last|previous|whole] (answer|reply|response)"}, // "that work" may be an agent's
    {u"read", // asks what a text says
     u"read|summari(z|s)e|sum [it|this|that|them] up|recap|explain|describe|translate|quote|define|tl;dr|tldr"
     "|walk me through|help me understand"},
    // Requests for flights. "Las Vegas", "the Hague"
    {u"city", u"[the] !({no-city}) {name-word} [!({no-city}) {name-word} [!({no-city}) {name-word}]]"},
    {u"no-city",
     u"the|a|an|on|for|with|and|or|of|in|at|by|via|from|to|{digits}[st|nd|rd|th]|{weekday}|{month}|next|this|today|tomorrow"
     "|tonight|any|any-time|early|round|round-trip|return|returning|back|coming|nonstop|non-stop|direct|one|one-way|leaving"
     "|departing|people|adults|just|only|solo|please|that|which|when|if|because|so|but|top|end|line|file|page"
     "|anywhere|somewhere|cost[s]|flight[s]|cheap[er|est]|business|premium|economy|first|class|under|below|around"
     "|during|after|before|without|not|{tells-of-it}"},
    // "The flight to Bergen broke down" asks for none.
    {u"tells-of-it",
     u"is|isn't|are|was|were|got|get[s]|has|have|had|will|be"
     "|(start|begin|open|close|shut|leave|depart|board|land|arrive|come|end)s|goes|takes off|takes place"
     "|{past-tense}|broke|broken|late|took|takes|left"},
    {u"any-hour",
     u"any-time|whenever|no time preference|(no matter|[it|i|we] (doesn't|does not|don't|dont) (matter|mind|care|worry))"
     " [about] (when|what time|[the] time)"},
};

/// Slots for words that can't be listed.
constexpr List patterns[] = {
    {u"digits", uR"(\d+)"},
    {u"path", uR"([~/]\w\S*|\S+/\S+|[\w-]+\.[a-z]\w{0,4}\b)"}, // "~/notes", "src/main", "plan.md"
    {u"url", uR"(https?://\S+)"},
    // "www.a.org/x", "a.dev"
    {u"address", uR"(www\.\S+|[\w-]+(?:\.[\w-]+)*\.(?:com|org|io|dev|net|de|app)\b\S*)"},
    {u"some", // "me the last "
     uR"((?:(?:me|us|an?|the|my|our|your|any|some|all|this|that|new|another|second|fresh|next|last|latest|quick|short|unread)\s+)*)"},
    // "Send an email{itself}" is in "send an email to Ann", but not in "send an email validator".
    {u"itself",
     uR"((?=\s*(?:$|[.,:;!?])|\s+(?:to|from|about|for|of|that|which|saying|with|and|or|in|on|at|by|called|titled|named|please|now|today|tomorrow|this|next|again)\b))"},
    {u"numeral", uR"(\d\S*)"}, // "2031-03-01", "6pm"
    {u"day-of-month", uR"(\d{1,2}(?![0-9/-]))"},
    {u"past-tense", uR"((?!united)\p{L}{2,}ed)"}, // "asked", as of most verbs
    {u"name-word", uR"([\p{L}\p{M}\p{N}]+(?:['’.-][\p{L}\p{M}\p{N}]+)*)"}, // "Oslo", "d'Alene"
};

// The names are joined to a form and not quoted, so a hyphen in one stands for a hyphen, a blank
// or nothing. Without everyday words, Cursor and Pi are left out with all their names.
QString namesOfAgents(bool withEverydayWords)
{
    QStringList names;
    for (const LiveAgentKind kind : CodingAgents::supported) {
        if (withEverydayWords || (kind != LiveAgentKind::Cursor && kind != LiveAgentKind::Pi))
            names << CodingAgents::of(kind).queryTokens + CodingAgents::of(kind).misheardAs;
    }
    names.removeAll(u"open grok"_s); // asks to open Grok
    // Longer names first: a name that another one begins with would otherwise be tried before it
    // and could cut it short.
    std::ranges::sort(names, std::ranges::greater(), &QString::size);
    return names.join(u'|');
}

} // namespace

QString PhraseWords::pattern(const QString &name)
{
    for (const auto &[known, pattern] : patterns) {
        if (known == name)
            return pattern.toString();
    }
    // The slots inside a list get no group names, so a form may use two lists that share a third
    // one without naming a group twice.
    for (const auto &[known, words] : lists) {
        if (known == name)
            return Phrase::partPattern(words);
    }
    if (name == "agent"_L1)
        return Phrase::partPattern(namesOfAgents(true));
    // "Cursor" and "pi" are words too.
    return name == "surely-agent"_L1 ? Phrase::partPattern(namesOfAgents(false)) : QString();
}

QString PhraseWords::quoted(const QString &text)
{
    QString form;
    for (const QChar character : text) {
        // These have to be the signs that PhraseCompiler reads. "c++ (old)" becomes "c++ \(old\)";
        // the plus is no sign of a form and gets escaped when the form is compiled. Blanks and
        // apostrophes stay loose: "Ann's list" also takes the other apostrophe, and a comma before
        // "list".
        if (u"[]|(){}!?*…-\\"_s.contains(character))
            form += u'\\';
        form += character;
    }
    return form;
}
