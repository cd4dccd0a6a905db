#include "Language/PhraseWords.h"

#include "Language/Phrase.h"
#include "Settings/CodingAgent.h"

using namespace Qt::StringLiterals;

namespace {

struct List
{
    QStringView name;
    QStringView words; ///< a form, which may have other lists
};

constexpr List lists[] = {
    {u"machine", u"mac|computer|machine|laptop|pc|box|host|system"},
    {u"another",
     u"[yet] another|one more|noch eine[n|r|m]"
     "|(a|an|one|eine[n|r|m]) [brand] {fresh}"},
    {u"fresh", u"new|second|third|fresh|separate|different|extra|additional|neue[n|r|m]|zweite[n|r|m]|weitere[n|r|m]"},
    {u"folder", u"(project|folder|directory|repo|repository|codebase|workspace) [folder|directory]"},
    {u"user-folder", u"desktop|documents|downloads"},
    {u"workspace", u"workspace|working directory|current directory|cwd|project folder"},
    {u"asks", u"what|when|where|who|which|whose|why|how|was|wann|wo|wer|welche[r|s|n|m]|warum|wieso|wie"},
    {u"whats", u"what('s|s| is)"},
    {u"nicht", u"nicht|kein[e[n|r|s|m]]"},
    {u"weekday", u"(mon|tues|wednes|thurs|fri|satur|sun)day"},
    {u"control", u"button[s]|field[s]|check-box[es]|menu[s]|menu item[s]|tab[s]|link[s]|control[s]|dropdown[s]"},
    {u"media", u"music|song[s]|track[s]|playlist|podcast|album|radio|video|playback|musik|lied|titel"},
    {u"agent-windows", u"terminals|tabs|sessions|agents|(terminal|shell|agent) windows"},
    {u"month",
     u"jan[uary]|feb[ruary]|mar[ch]|apr[il]|may|jun[e]|jul[y]|aug[ust]|sep[t|tember]|oct[ober]|nov[ember]|dec[ember]"},
    {u"number", u"one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve"},
    {u"show-me", u"(show|tell|give) [me]|what('s|s| is| are)"},
    {u"several", u"all|both|every"},
    {u"now", u"[right] now|today|currently|again"},
    {u"faster", u"faster|fastest|quicker|quickest"},
    {u"open", u"(open|show|see|visit|browse|go to|take me to|pull up|bring up|bring) [me|us]"},
    {u"yes", u"yes|yep|yeah|yea|yup|y|ok|okay|sure|ja|jep|jup"},
    {u"fine", u"fine|good|great|ok|okay|alright|all right|perfect|right"},
    {u"go-ahead", // with what was spoken of before
     u"do (it|that|this|all)|ship (it|that)|carry (it|that) out|go (ahead|for it)|make it so|get it done|run with it"
     "|take it away|have at it|execute"},
    {u"go-on", u"continue|resume|carry on|keep going|go on"},
    {u"what-to-build", u"what to build|what (should|could|can) (we|i) build"},
    {u"last-answer",
     u"(the|your|this|that) [last|previous|whole] (answer|reply|response)"
     // "Check the output" and "review my work" mean that of a command and the user's own.
     "|(your|this|that|the (last|previous)) [last|previous|whole] (result[s]|output|work|claim[s])"},
    {u"read", // what stands there
     u"read|summari(z|s)e|sum [it|this|that|them] up|recap|explain|describe|compare|translate|quote|define|tl;dr|tldr"
     "|walk me through|help me understand|lies|fass[e]|erklär[e]|beschreib[e]|übersetz[e]"},
    {u"put", u"put|add|copy|paste|write|list|include|link|attach|fill|move|save|pin"},
    // Flights.
    {u"city", u"[the] !({no-city}) {name-word} [!({no-city}) {name-word} [!({no-city}) {name-word}]]"},
    {u"no-city",
     u"the|a|an|on|for|with|and|or|of|in|at|by|via|from|to|{digits}[st|nd|rd|th]|{weekday}|{month}|next|this|today|tomorrow"
     "|tonight|any|any-time|early|round|round-trip|return|returning|back|coming|nonstop|non-stop|direct|one|one-way|leaving"
     "|departing|people|adults|just|only|solo|please|is|isn't|are|was|were|got|get[s]|has|have|had|will|be|that|which|when"
     "|if|because|so|but|top|end|line|file|page"
     "|anywhere|somewhere|cost[s]"
     // "The flight to Bergen broke down" tells of one.
     "|{happens}|{past-tense}|broke|broken|late|took|takes|left"},
    {u"any-hour",
     u"any-time|whenever|no time preference|(no matter|[it|i|we] (doesn't|does not|don't|dont) (matter|mind|care|worry))"
     " [about] (when|what time|[the] time)"},
    // Skills.
    {u"note",
     u"[(create|make|write|add|save|take|start|leave) [me]] [a|an|another] [quick|short|little] [new] note"
     " [(in|to) [my|the] [apple] notes]"},
    {u"repository", u"[the|my|our] (repo|repository|working-tree|git tree|branch)"},
    {u"here", u"here|(this|the|my|our) [current] (repo|repository|project|folder|branch)"},
    {u"repository-status",
     u"git-stat[us]|(repo|repository|project|working-tree) status"
     "|status of [the|my|our] [git] (repo|repository|working-tree)|working-tree"
     "|(uncommitted|unstaged|dirty) [changes|files|work|stuff]"},
    {u"recognizer",
     u"[the|my|our] [local|free|installed|available] (whisper[[.]cpp| cpp]|stt|speech-to-text|voice to text|speech recognition"
     "|press-to-type|dictation|transcription|parakeet|speech) [(engine|model|recognizer|recogniser|server)[s]]"},
    {u"race", u"benchmark[s]|(speed|latency) [test]|performance [check|test]|race"},
    {u"misheard-grok", u"rock|crock|croc|grog"},
    // Timers and reminders.
    {u"errands", u"(timer|reminder|alarm|countdown)[s]"},
    {u"timer", u"timer|countdown|pomodoro|alarm"},
    {u"set", u"[(set|start|begin|give) [me|up]]"},
    {u"happens", // at a time of its own
     u"(start|begin|open|close|shut|leave|depart|board|land|arrive|come|end|expire|run)s|goes|(kicks|takes) off"
     "|takes place"},
    {u"telling", u"i|i'm|i've|we|the|my|there|there's|it|it's"},
    {u"remind", u"[{telling} {news:12}(,|;|.|!)] (remind me|remind ?(to|in|{moment}))"},
    {u"reminder", u"[(set|add|create|make|give) [me]] [a|an|another|the] reminder"},
};

/// What has no words of its own.
constexpr List patterns[] = {
    {u"digits", uR"(\d+)"},
    {u"rest", uR"([^,;.!?\n]*)"}, // of the clause
    {u"path", uR"([~/]\w\S*|\S+/\S+|[\w-]+\.[a-z]\w{0,4}\b)"},
    {u"quoted-path", uR"((?:`[^`]+`|"[^"]+"|'[^']+'|[~/]\S*))"},
    {u"url", uR"(https?://\S+)"},
    {u"address", uR"(www\.\S+|[\w-]+(?:\.[\w-]+)*\.(?:com|org|io|dev|net|de|app)\b\S*)"},
    {u"some",
     uR"((?:(?:me|us|an?|the|my|our|your|any|some|all|this|that|new|another|second|fresh|next|last|latest|quick|short|unread)\s+)*)"},
    // "Send an email{itself}" is in "send an email to Ann", but not in "send an email validator".
    {u"itself",
     uR"((?=\s*(?:$|[.,:;!?])|\s+(?:to|from|about|for|of|that|which|saying|with|and|or|in|on|at|by|called|titled|named|please|now|today|tomorrow|this|next|again)\b))"},
    {u"numeral", uR"(\d\S*)"}, // "2031-03-01", "6pm"
    {u"zu-infinitive", uR"((?:zu\s+\p{L}+|\p{L}{2,}zu\p{L}{2,}n)\b)"}, // "zu pushen", "anzufassen"
    {u"day-of-month", uR"(\d{1,2}(?![0-9/-]))"},
    {u"past-tense", uR"((?!united)\p{L}{2,}ed)"}, // of most verbs
    {u"name-word", uR"([\p{L}\p{M}\p{N}]+(?:['’.-][\p{L}\p{M}\p{N}]+)*)"}, // one word of it
    // In a text of `SpokenTime::Marked`.
    {u"duration", uR"([\x{E000}-\x{E0FF}])"},
    {u"moment", uR"([\x{E100}-\x{E1FF}])"},
};

QString namesOfAgents(bool withEverydayWords)
{
    QStringList names;
    for (const LiveAgentKind kind : CodingAgents::supported) {
        if (withEverydayWords || (kind != LiveAgentKind::Cursor && kind != LiveAgentKind::Pi))
            names << CodingAgents::of(kind).queryTokens + CodingAgents::of(kind).misheardAs;
    }
    names.removeAll(u"open grok"_s); // asks to open Grok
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
        if (u"[]|(){}!?*…-\\"_s.contains(character))
            form += u'\\';
        form += character;
    }
    return form;
}
