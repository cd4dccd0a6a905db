#include "Voice/SpeechSanitizer.h"

#include "Language/Markdown/Markdown.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Voice/SentenceEnds.h"

#include <span>

using namespace ChatBlocks;
using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype longestSpokenText = 420;
/// As much of an answer as is read to find that many words: the rest may be markup and addresses.
constexpr qsizetype longestOpening = 20 * longestSpokenText;
/// A shorter line was ended on purpose, not wrapped by hand.
constexpr qsizetype shortestWrappedLine = 50;

struct Replacement
{
    Expression pattern;
    QStringView replacement;
};

QString applyAll(std::span<const Replacement> replacements, QString text)
{
    for (const auto &[pattern, replacement] : replacements)
        text.replace(pattern, replacement.toString());
    return text;
}

/// What markdown leaves over, and what a voice would read out sign by sign.
QString inWords(const QString &line)
{
    static const Replacement noise[] = {
        // "<b>bold</b>" becomes "bold"
        {Expression(uR"((?i)<([a-z][a-z0-9]*)(?:\s[^<>]*)?>([^<>]*)</\1>)"), uR"(\2)"},
        // "the manual (https://example.org/a)": the address of a link with a text
        {Expression(uR"(\s*\((?i:https?://|mailto:|www\.)(?:[^()\s]++|\([^()\s]*+\))*+\))"), u""},
        // "https://www.example.org/a?b=1" becomes "example.org"
        {Expression(
             uR"((?i)\b[a-z][a-z0-9+.-]*://(?:[^\s/@]++@)?(?:www\.)?([^\s/:?#,;)\]}>"'”’]*[\w])(?:[:/?#]\S*?)?(?=[.,;:!?)\]}>"'”’*]*+(?:\s|$)))"),
         uR"(\1)"},
        // "git@example.org:team/app.git" becomes "example.org"
        {Expression(uR"(\bgit@([\w.-]+):\S*\w)"), uR"(\1)"},
        // "example.org/docs/start" becomes "example.org"
        {Expression(
             uR"((?i)(?<![\w@./~-])(?:www\.)?((?:[\w-]+\.)+(?:com|org|net|io|dev|app|ai|co|de|fr|uk|eu|me|sh|so))/(?:\S*?\w)?/?(?=[.,;:!?)\]}>"'”’*]*+(?:\s|$)))"),
         uR"(\1)"},
        // "550e8400-e29b-41d4-a716-446655440000" becomes "550e8400"
        {Expression(uR"(\b([0-9a-f]{8})(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}\b)"), uR"(\1)"},
        // "3f2a9bc81d04e6" becomes "3f2a9bc"
        {Expression(uR"(\b(?=[0-9]*[a-f])(?=[a-f]*[0-9])([0-9a-f]{7})[0-9a-f]{5,}\b)"), uR"(\1)"},
        // ":tada:"
        {Expression(uR"((?<=^|\s):[a-z][a-z0-9_]+:(?=[\s.,!?]|$))"), u""},
        // "Rome → Oslo" becomes "Rome to Oslo"
        {Expression(uR"(\s*(?:→|⇒|➜|➡|->|=>)\s*)"), u" to "},
        // keycaps, flags, skin tones and what joins emoji
        {Expression(
             uR"([0-9#*]\x{FE0F}?\x{20E3}|[\x{1F1E6}-\x{1F1FF}\x{1F3FB}-\x{1F3FF}\x{200D}\x{FE0E}\x{FE0F}\x{E0020}-\x{E007F}])"),
         u""},
        // "🎉", "✓", but not "℃", "№" and "㎡", which are words
        {Expression(uR"((?![©®™])\p{Extended_Pictographic}|(?![©®°\x{2100}-\x{214F}\x{3300}-\x{33FF}])\p{So})"), u""},
        // "[^1]" of a footnote
        {Expression(uR"(\[\^\w+\])"), u""},
        // "()" that the rows above have emptied
        {Expression(uR"(\(\s*\)|\[\s*\])"), u""},
        // the blank in "done !"
        {Expression(uR"(\s+(?=[.,;:!?)](?:\s|$)))"), u""},
    };
    return applyAll(noise, line).simplified();
}

/// A path becomes the name at its end, but where that tells too little: "Rename old/list.cpp to new/list.cpp", "I copied
/// plan.md to ~/Documents/plan.md".
QString withShortPaths(const QString &text)
{
    static const Expression path(
        uR"((?|(?i:\bfile://)(?:[^\s/]*+/)*+([^\s/]*\w))" // "file:///srv/notes.txt"
        uR"(|(?<![\w./])(?:~|/(?:home|Users|tmp|var|usr|etc|opt|mnt|srv|root))/(?:[\w.@+-]+/)*([\w.@+-]*\w)/?)"
        uR"(|(?<![\w./@:~-])(?:[\w.@-]+/){2,}([\w@-]+\.[a-z]\w{0,4})\b(?![/.]\w)))"); // "src/app/main.cpp"
    QHash<QString, QSet<QString>> byName;
    for (const QRegularExpressionMatch &found : path->globalMatch(text))
        byName[found.captured(1)] << found.captured();
    QHash<QString, QString> said; // of each path
    QString spoken;
    qsizetype copied = 0;
    for (const QRegularExpressionMatch &found : path->globalMatch(text)) {
        const QString name = found.captured(1);
        spoken += text.sliced(copied, found.capturedStart() - copied);
        copied = found.capturedEnd();
        QString &words = said[found.captured()];
        if (words.isEmpty())
            words = byName[name].size() > 1 || Text::containsWord(spoken, name) ? found.captured() : name;
        spoken += words;
    }
    return spoken + text.sliced(copied);
}

bool hasWords(QStringView text)
{
    return std::ranges::any_of(text, [](QChar c) { return c.isLetterOrNumber(); });
}

bool isClosed(const QString &sentence)
{
    static const Expression mark(uR"~([.!?…:,;。！？、，：][)"'”’»」』）]*$)~");
    return mark->match(sentence).hasMatch();
}

/// "Tests ❌" would seem to be fine without its sign. A whole sentence says it in words, and so does "Tests failed ❌".
QString withSignsInWords(QString line)
{
    static const Replacement signs[] = {
        {Expression(u"^\\s*[❌✖✗✘]\\x{FE0F}?\\s*"), u"Not OK: "},
        {Expression(u"\\s*[❌✖✗✘]"), u" not OK"},
        {Expression(u"^\\s*⚠\\x{FE0F}?\\s*"), u"Warning: "},
        {Expression(u"\\s*⚠"), u" warning"},
        {Expression(u"^\\s*🔴\\s*"), u"Red: "},
        {Expression(u"\\s*🔴"), u" red"},
    };
    // "Error handling ❌" names a thing.
    static const Expression word(
        uR"((?i)\b(?:fail(?:s|ed|ing|ures?)?|(?:error|warning)(?:s|(?!\s+\p{L}))|not|don['’]t|never)\b)");
    return isClosed(line) || word->match(line).hasMatch() ? line : applyAll(signs, line);
}

/// One line, in which a new item or paragraph begins a new sentence, and a line that was only wrapped goes on.
class Sentences
{
public:
    void operator()(const Lead &lead) { add(lead.text.text); }
    void operator()(const Heading &heading)
    {
        static const Expression number(uR"(^\d{1,2}[.)]\s+)"); // "2. Wrong type"
        add(QString(heading.text.text).remove(number));
    }
    void operator()(const Paragraph &paragraph) { add(paragraph.text.text); }
    void operator()(const Bullets &list)
    {
        for (const auto &[text, marker, level] : list.items) {
            // "8080. Nothing else listens there." is no list, and neither is a single "17. That's all."
            const bool isAnswer = marker != u"•" && (marker.size() > 3 || list.items.size() == 1);
            add(isAnswer ? marker + u' ' + text.text : text.text);
        }
    }
    void operator()(const Quote &quote)
    {
        for (const MarkedText &line : quote.lines)
            add(line.text);
    }
    // Tables and code are for the eyes.
    void operator()(const Table &) { hasLeftOut = true; }
    void operator()(const Code &) { hasLeftOut = true; }

    QString spoken;
    bool hasLeftOut = false;

private:
    void add(const QString &text)
    {
        static const Expression marker(uR"(^(?:\[[ xX]\]\s+|\[\^[^\]]++\]:.*))"); // "[x] ", "[^1]: a footnote"
        qsizetype lastLength = 0; // of the line before; 0 where the text begins
        for (QString line : text.split(QChar(QChar::LineSeparator))) {
            const qsizetype length = line.size();
            const QString words = inWords(withSignsInWords(line.remove(marker)));
            if (!hasWords(words)) {
                lastLength = 0;
                continue;
            }
            const bool isWrapped = lastLength > 0 && (lastLength >= shortestWrappedLine || words.front().isLower());
            if (!spoken.isEmpty() && !isWrapped && !isClosed(spoken))
                spoken += u'.';
            spoken += (spoken.isEmpty() ? QString() : u" "_s) + words;
            lastLength = length;
        }
    }
};

Sentences sentencesOf(const QString &text)
{
    Sentences sentences;
    for (const ChatBlock &block : Markdown::read(text))
        std::visit(sentences, block);
    if (!sentences.spoken.isEmpty() && !isClosed(sentences.spoken))
        sentences.spoken += u'.';
    sentences.spoken = withShortPaths(sentences.spoken);
    return sentences;
}

/// Whole sentences, as many as a listener has patience for.
QString openingOf(const QString &spoken)
{
    if (!Text::isLongerThan(spoken, longestSpokenText))
        return spoken;
    qsizetype end = 0;
    for (;;) {
        const qsizetype sentence = SentenceEnds::first(spoken.sliced(end));
        if (sentence == 0 || Text::isLongerThan(spoken.first(end + sentence).trimmed(), longestSpokenText))
            break;
        end += sentence;
    }
    return end > 0 ? spoken.first(end).trimmed() : Text::clipped(spoken, longestSpokenText);
}

constexpr QLatin1StringView restIsShown(" The rest is in the chat.");

/// An end like "Here's the command:" announces something that is only shown, so the listener is told where.
QString completed(const QString &spoken, const QString &opening)
{
    return opening.endsWith(u':')        ? opening + u" It's in the chat."_s
        : opening.size() < spoken.size() ? opening + restIsShown
                                         : opening;
}

qsizetype sentencesIn(const QString &spoken)
{
    qsizetype count = 1;
    for (qsizetype end = 0; const qsizetype length = SentenceEnds::first(spoken.sliced(end)); end += length)
        ++count;
    return count;
}

/// Prose has no code and no link, which the user may need to see.
bool isProse(const ChatBlock &block)
{
    const auto *lead = std::get_if<Lead>(&block);
    const auto *paragraph = std::get_if<Paragraph>(&block);
    if (!lead && !paragraph)
        return false;
    using Kind = MarkedText::Mark::Kind;
    return std::ranges::none_of(lead ? lead->text.marks : paragraph->text.marks, [](const MarkedText::Mark &mark) {
        return mark.kind == Kind::Code || mark.kind == Kind::Link;
    });
}

} // namespace

static QString openingOfAnswer(const TurnAnswer &answer)
{
    // What was written to be said is said to its end: the user may have asked to have a page read out.
    if (const QString own = sentencesOf(answer.spoken).spoken; !own.isEmpty())
        return completed(own, own);
    const Sentences shown = sentencesOf(Text::first(answer.display, longestOpening));
    if (!shown.spoken.isEmpty())
        return completed(shown.spoken, openingOf(shown.spoken));
    return shown.hasLeftOut ? u"It's in the chat."_s : QString(); // a smiley alone needs no word
}

QString SpeechSanitizer::sanitizeForSpeech(const TurnAnswer &answer)
{
    return QString(openingOfAnswer(answer) + u' ' + answer.question).trimmed();
}

/// Counts sentences, since the spoken words may differ from the shown ones.
bool SpeechSanitizer::saysAllOf(const TurnAnswer &answer)
{
    const Sentences shown = sentencesOf(Text::first(answer.display, longestOpening));
    return !answer.isFailure && answer.above.isEmpty() && answer.below.isEmpty()
        && !Text::isLongerThan(answer.display, longestOpening) && !shown.hasLeftOut
        && std::ranges::all_of(Markdown::read(answer.display), isProse)
        && sentencesIn(shown.spoken) <= sentencesIn(openingOfAnswer(answer).remove(restIsShown));
}
