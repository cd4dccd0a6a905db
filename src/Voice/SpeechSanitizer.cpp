#include "Voice/SpeechSanitizer.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

namespace {

QString withoutLinkSyntax(QString text)
{
    static const Expression image(uR"(!\[([^\[\]]*+)\]\((?:[^()]++|\([^()]*+\))*+\))");
    static const Expression addressAsText(uR"(\[(https?://[^\[\]\s]++)\]\(\1\))");
    static const Expression webLink(uR"(\[([^\[\]]++)\]\(((?i:https?)://(?:[^()\s]++|\([^()\s]*+\))++)[^()]*+\))");
    static const Expression otherLink(uR"((?<!\w)\[([^\[\]]++)\]\((?:[^()]++|\([^()]*+\))*+\))");
    static const Expression inAngleBrackets(uR"(<((?i:https?://|mailto:)[^<>\s]++)>)");
    return text.replace(image, uR"(\1)"_s)
        .replace(addressAsText, uR"(\1)"_s)
        .replace(webLink, uR"(\1 (\2))"_s)
        .replace(otherLink, uR"(\1)"_s)
        .replace(inAngleBrackets, uR"(\1)"_s);
}

QString withoutEmphasis(QString text)
{
    // Code, addresses and names like __init__ are skipped; marks inside a word, as in snake_case, are no emphasis.
    static const Expression emphasis(uR"((?:`[^`]++`|https?://[^\s*]++|\b__[a-z_]+__\b)(*SKIP)(*FAIL)|(?|)"
                                     uR"((\*\*|~~)(?=\S)(.{1,600}?)(?<=\S)\1(?!\*)|)"
                                     uR"((?<![\w*/])(\*|__?)(?=[^\s*_])(.{1,600}?)(?<=[^\s/])\1(?![\w*])))");
    static const Expression code(uR"(`([^`]++)`)");
    // Twice, for emphasis within emphasis.
    return text.replace(emphasis, uR"(\2)"_s).replace(emphasis, uR"(\2)"_s).replace(code, uR"(\1)"_s);
}

/// Without markup, a heading can't be told from a short line. The chat keeps its mark.
enum class Headings { AsText, Marked };

QString withoutMarkup(QString line, Headings headings = Headings::AsText)
{
    static const Expression rule(uR"(^\s*+([-*_])(?:\s*+\1){2,}+\s*$)");
    static const Expression heading(uR"(^\s*+#{1,6}\s++(.*))");
    static const Expression boldLine(uR"(^\s*+\*\*([^*]{1,60}+)\*\*(:?)\s*$)");

    const auto hasAnyOf = [&line](QStringView marks) {
        return std::find_first_of(line.cbegin(), line.cend(), marks.begin(), marks.end()) != line.cend();
    };
    if (hasAnyOf(u"-*_") && rule->match(line).hasMatch())
        return {};
    if (headings == Headings::Marked && line.contains("**"_L1)) {
        const auto bold = boldLine->match(line);
        if (bold.hasMatch() && !QStringView(u".?!").contains(bold.capturedView(1).back()))
            line = u"## "_s + bold.captured(1) + bold.captured(2);
    }
    if (hasAnyOf(u"[<"))
        line = withoutLinkSyntax(line);
    if (hasAnyOf(u"*_~`"))
        line = withoutEmphasis(line);
    // Without its hashes, only blank lines keep a heading apart from its neighbours.
    if (!hasAnyOf(u"#"))
        return line;
    return line.replace(heading, headings == Headings::Marked ? u"\n## \\1\n"_s : u"\n\\1\n"_s);
}

bool isCodeFence(QStringView line)
{
    line = line.trimmed();
    return (line.startsWith(u"```") && line.lastIndexOf(u"```") < 3) || line.startsWith(u"~~~");
}

qsizetype indentOf(const QString &line)
{
    return std::ranges::find_if_not(line, [](QChar c) { return c.isSpace(); }) - line.begin();
}

/// An item of a list within a list keeps two spaces for each level.
QString indentOfItem(const QString &line)
{
    static const Expression item(uR"(^\s++(?:[-*•]|\d+[.)])\s)");
    return item->match(line).hasMatch() ? QString(std::min<qsizetype>(indentOf(line) / 2, 4) * 2, u' ') : QString();
}

/// No runs of spaces or of blank lines, and no bullets without an item.
QString tidied(const QString &text)
{
    QStringList lines;
    for (const QString &rawLine : text.split(u'\n')) {
        const QString line = rawLine.simplified();
        const bool isSpareBlank = line.isEmpty() && (lines.isEmpty() || lines.constLast().isEmpty());
        if (!isSpareBlank && !Text::isAmong(line, {u"-", u"*", u"•"}))
            lines << indentOfItem(rawLine) + line;
    }
    return lines.join(u'\n').trimmed();
}

QString withoutSummaryLabel(QString text)
{
    static const Expression label(uR"((?im)^[ \t]*+TL;DR\b[ \t]*+[:—–-]?[ \t]*)");
    return text.remove(label);
}

QString plainText(const QString &text)
{
    using namespace SpeechSanitizer;
    return tidied(withoutSummaryLabel(stripMarkdownNoise(stripSpeakChatLabels(text))));
}

/// For a text without code.
QString chatText(const QString &text)
{
    QStringList lines = SpeechSanitizer::stripSpeakChatLabels(text).split(u'\n');
    for (QString &line : lines)
        line = withoutMarkup(line, Headings::Marked);
    return tidied(withoutSummaryLabel(lines.join(u'\n')));
}

QString fenced(const QString &code)
{
    return u"%1\n%2\n%1"_s.arg(SpeechSanitizer::codeFence, code);
}

bool isListItem(const QString &line)
{
    static const Expression marker(uR"(^\s*+(?:[-*•+>]|\d+[.)])\s)");
    return marker->match(line).hasMatch();
}

qsizetype columnOf(const QString &line)
{
    return QString(line.first(indentOf(line))).replace(u'\t', "    "_L1).size();
}

/// Brains forget the fence around code. Its indents tell, below a line that opens something.
bool isCodeWithoutFence(const QStringList &paragraph)
{
    if (isListItem(paragraph.constFirst()))
        return false;
    const auto opensBlock = [](const QString &line, const QString &next) {
        return QStringView(u"{[(:").contains(line.trimmed().back()) && columnOf(next) >= columnOf(line) + 2
            && !isListItem(line) && !isListItem(next);
    };
    return std::ranges::adjacent_find(paragraph, opensBlock) != paragraph.cend();
}

QStringList proseAndCode(const QStringList &lines)
{
    QStringList parts, prose, paragraph, code;
    const auto endProse = [&] { parts << chatText(std::exchange(prose, {}).join(u'\n')); };
    const auto endCode = [&] {
        if (!code.isEmpty())
            parts << fenced(std::exchange(code, {}).join("\n\n"_L1));
    };
    const auto endParagraph = [&] {
        if (paragraph.isEmpty())
            return;
        const bool goesOn = !code.isEmpty() && columnOf(paragraph.constFirst()) >= 2;
        if (goesOn || isCodeWithoutFence(paragraph)) {
            endProse();
            code << paragraph.join(u'\n');
        } else {
            endCode();
            prose << paragraph << QString();
        }
        paragraph.clear();
    };
    for (const QString &line : lines) {
        if (line.trimmed().isEmpty())
            endParagraph();
        else
            paragraph << line;
    }
    endParagraph();
    endProse();
    endCode();
    return parts;
}

/// Where a text read line by line is in code.
class CodeFences
{
public:
    /// Whether this line begins or ends it. A fence of the other kind belongs to the code.
    bool isFence(const QString &line)
    {
        if (!isCodeFence(line) || (isOpen() && !line.contains(m_fence)))
            return false;
        m_fence = isOpen() ? QChar() : line[indentOf(line)];
        return true;
    }

    bool isOpen() const { return !m_fence.isNull(); }

private:
    QChar m_fence;
};

QString plainTextAndCode(const QString &text)
{
    QStringList parts, lines;
    CodeFences fences;
    qsizetype indent = 0; // of the code that is being read
    const auto endPart = [&](bool isCode) {
        const QStringList part = std::exchange(lines, {});
        if (!isCode)
            parts << proseAndCode(part);
        else if (const QString code = part.join(u'\n'); !code.trimmed().isEmpty())
            parts << fenced(code);
    };
    for (const QString &line : QString(text).remove(u'\r').split(u'\n')) {
        const bool isInCode = fences.isOpen();
        if (fences.isFence(line)) {
            endPart(isInCode);
            indent = indentOf(line);
        } else {
            lines << (isInCode ? line.sliced(std::min(indentOf(line), indent)) : line);
        }
    }
    endPart(fences.isOpen());
    parts.removeAll(QString());
    return parts.join("\n\n"_L1);
}

/// Whole characters won't do: one may be thousands of joined emoji.
qsizetype sizeToShow(QStringView text)
{
    constexpr qsizetype unitsPerEmoji = 16; // it takes far longer to draw than a letter
    const auto isEmoji = [](QChar unit) { return unit >= u'\xD83C' && unit <= u'\xD83E'; };
    qsizetype size = 0;
    for (qsizetype room = SpeechSanitizer::longestDisplayText; room > 0 && size < text.size(); ++size)
        room -= isEmoji(text[size]) ? unitsPerEmoji : 1;
    return size;
}

QString shownOf(const QString &reply, QString (*sanitize)(const QString &))
{
    const QString read = reply.left(SpeechSanitizer::longestReadText);
    const QString display = sanitize(SpeechSanitizer::chatPart(read));
    QString shown = display.left(sizeToShow(display));
    if (!shown.isEmpty() && shown.back().isHighSurrogate())
        shown.chop(1);
    const bool isWhole = read.size() == reply.size() && shown.size() == display.size();
    if (isWhole || shown.contains("truncated for display"_L1))
        return shown;
    CodeFences fences;
    for (const QString &line : shown.split(u'\n'))
        fences.isFence(line);
    if (fences.isOpen()) // the note is no code
        shown.append(u'\n').append(SpeechSanitizer::codeFence);
    return shown + u"\n\n_…truncated for display — say “show full details” if you need the rest._"_s;
}

} // namespace

QString SpeechSanitizer::sanitizeForDisplay(const QString &reply)
{
    return shownOf(reply, plainText);
}

QString SpeechSanitizer::sanitizeForChat(const QString &reply, Length length)
{
    return length == Length::Whole ? plainTextAndCode(chatPart(reply)) : shownOf(reply, plainTextAndCode);
}

QString SpeechSanitizer::chatPart(const QString &reply)
{
    static const Expression chatLabel(uR"(^[ \t*#]*+(?:SPEAK:.*?)?CHAT:\**)");
    static const Expression speakLine(uR"(^[ \t*#]*+SPEAK:)");
    CodeFences fences; // code may hold a line that looks like a label
    QStringList lines = reply.split(u'\n');
    QStringList kept;
    for (qsizetype index = 0; index < lines.size(); ++index) {
        const QString &line = lines[index];
        const bool isCode = fences.isFence(line) || fences.isOpen();
        if (!isCode && line.contains("CHAT:"_L1)) {
            if (const auto label = chatLabel->match(line); label.hasMatch()) {
                lines = lines.mid(index);
                lines.first().remove(0, label.capturedEnd());
                return lines.join(u'\n');
            }
        }
        if (isCode || !line.contains("SPEAK:"_L1) || !speakLine->match(line).hasMatch())
            kept << line;
    }
    return kept.join(u'\n');
}

QString SpeechSanitizer::stripSpeakChatLabels(QString text)
{
    static const Expression label(uR"((?m)^[ \t*#]*+(?:SPEAK|CHAT):\**[ \t]*)");
    return text.remove(label);
}

QString SpeechSanitizer::stripMarkdownNoise(const QString &text)
{
    QStringList lines = text.split(u'\n');
    bool isInCode = false;
    for (QString &line : lines) {
        if (isCodeFence(line)) {
            isInCode = !isInCode;
            line.clear();
        } else if (!isInCode) {
            line = withoutMarkup(line);
        }
    }
    return lines.join(u'\n').trimmed();
}

bool SpeechSanitizer::isSectionHeader(const QString &line)
{
    // Any other short line may be a command, a name or a greeting.
    static const Expression knownHeading(uR"((?i)^(?:Next|Watch|Context|Progress|Top pick|Alternatives|Ideas|Summary|)"
                                         uR"(Plan|Next steps|Key takeaway)(?::?$|\b.*:$))");
    const QString text = line.trimmed();
    return !Text::isLongerThan(text, 40) && !isTableLine(text) && knownHeading->match(text).hasMatch();
}

bool SpeechSanitizer::isTableLine(QStringView line)
{
    return line.contains(u'|') && Text::isLongerThan(line.trimmed(), 2);
}
