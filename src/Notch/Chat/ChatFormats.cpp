/*
 * Builds the Qt formats with which `ChatDocument` writes a reply. `block` gives a line its
 * margins, tab stops and direction, and `text` its basic letters; `marked`, `link` and `emoji`
 * each take a format and return it with changes, so the later call wins where two set the same
 * property. Colours and sizes are fixed at the call.
 */
#include "Notch/Chat/ChatFormats.h"

#include "Notch/Style/IslandPalette.h"
#include "Notch/Style/Typography.h"
#include "Platform/Expression.h"

#include <QFontMetricsF>

using namespace Qt::StringLiterals;
using enum ChatLine::Style;

namespace {

constexpr double blockGap = 7;
constexpr double itemGap = 5;
constexpr double spaceAboveHeading = 4;
constexpr double markerGap = 7;
constexpr double codePadding = 8;
constexpr double codeGround = 4; ///< goes so far beyond the lines, above and below

/// `size` is the size at the usual text scale.
QTextCharFormat format(const QString &family, double size, QFont::Weight weight, const QColor &color)
{
    QTextCharFormat format;
    format.setFontFamilies({family});
    // Must be an integer: `marked` reads it back with `intProperty`, which gives 0 for other
    // types. A size of 11.5 at scale 1 becomes 12.
    format.setProperty(QTextFormat::FontPixelSize, qRound(size * Typography::scale()));
    format.setFontWeight(weight);
    format.setForeground(color);
    if (family == Typography::monospacedFamily())
        format.setFontStyleStrategy(QFont::PreferNoShaping); // shaping would draw "!=" as one sign
    return format;
}

QTextCharFormat heading()
{
    QTextCharFormat heading =
        format(Typography::monospacedFamily(), 9, QFont::Bold, IslandPalette::faded(IslandPalette::peach(), 0.95));
    heading.setFontLetterSpacingType(QFont::AbsoluteSpacing);
    heading.setFontLetterSpacing(0.6);
    return heading;
}

double gapAbove(ChatLine::Style style)
{
    switch (style) {
    case Item: return itemGap;
    case CodeLine: return ChatFormats::lineSpacing;
    case Heading: return blockGap + spaceAboveHeading;
    default: return blockGap;
    }
}

/// Puts the marker at the right of a box, which grows for long numbers.
void hangMarker(QTextBlockFormat &block, qsizetype longestMarker, int level)
{
    // The 17 per level is the least box of a one-character marker and its gap, so a nested marker
    // starts below the text of the item above.
    const double indent = level * (10 + markerGap);
    const double needed = QFontMetricsF(ChatFormats::marker().font()).horizontalAdvance(u'0') * double(longestMarker);
    // With digits 6 wide, a marker of three characters needs 18 and gets a box of 19. At level 0
    // the text then hangs 26 in, and the tab stops at 19 and 26 end the marker at the box's edge
    // and start the text level with its wrapped lines.
    const double box = std::max(longestMarker == 1 ? 10.0 : 16.0, std::ceil(needed) + 1);
    block.setLeftMargin(indent + box + markerGap);
    block.setTextIndent(-(box + markerGap));
    block.setTabPositions({{box, QTextOption::RightTab}, {box + markerGap, QTextOption::LeftTab}});
    // Overrides the direction that `block` took from the text, so the marker stays at the left.
    block.setLayoutDirection(Qt::LeftToRight);
}

/// What doesn't fit into a line of code goes on beneath it, a little further in: otherwise it would look like the next
/// statement.
void hangIndent(QTextBlockFormat &block, const QString &code)
{
    const double letter = QFontMetricsF(ChatFormats::text(CodeLine).font()).horizontalAdvance(u'0');
    // With letters 7 wide and four leading spaces, the indent is 42: the first line starts at the
    // padding of 8, its code at 36 and what wraps at 50, two letters further in.
    double indent = 2 * letter;
    for (const QChar sign : code) {
        if (!sign.isSpace())
            break;
        indent += sign == u'\t' ? 4 * letter : letter;
    }
    block.setLeftMargin(codePadding + indent);
    block.setRightMargin(codePadding);
    block.setTextIndent(-indent);
}

} // namespace

QTextBlockFormat ChatFormats::block(const ChatLine &line)
{
    QTextBlockFormat block;
    // `AlignAbsolute` keeps text that runs from the right at the left edge too, as Qt would mirror
    // the side otherwise.
    block.setAlignment(Qt::AlignLeft | Qt::AlignAbsolute);
    block.setLayoutDirection(line.text.text.isRightToLeft() ? Qt::RightToLeft : Qt::LeftToRight);
    block.setLineHeight(lineSpacing, QTextBlockFormat::LineDistanceHeight);
    const int grounds = (line.style == FirstCodeLine) + line.isBelowCode;
    // The line height already adds `lineSpacing`, so it is taken off the gap. A block of code
    // straight below another gets 7 - 2 + 2 * 4 = 13, which leaves room for both grounds.
    block.setTopMargin(gapAbove(line.style) - lineSpacing + grounds * codeGround);
    if (!line.marker.isEmpty())
        hangMarker(block, line.longestMarker, line.level);
    if (line.isCode())
        hangIndent(block, line.text.text);
    return block;
}

QTextCharFormat ChatFormats::text(ChatLine::Style style)
{
    switch (style) {
    case Lead: return format(Typography::family(), 12, QFont::DemiBold, IslandPalette::ink());
    case Heading: return heading();
    case Paragraph: return format(Typography::family(), 11.5, QFont::Normal, IslandPalette().primaryInk());
    case FirstItem:
    case Item:
        return format(Typography::family(), 11.5, QFont::Normal, IslandPalette::faded(IslandPalette::ink(), 0.92));
    case FirstCodeLine:
    case CodeLine: return format(Typography::monospacedFamily(), 11, QFont::Normal, IslandPalette::ink());
    case HeaderCell: return format(Typography::monospacedFamily(), 10, QFont::DemiBold, IslandPalette::ink());
    case Cell: return format(Typography::monospacedFamily(), 10, QFont::Normal, IslandPalette().primaryInk());
    }
    // A new style needs a case above, as reaching this line is undefined behaviour.
    Q_UNREACHABLE();
}

QTextCharFormat ChatFormats::marker()
{
    return format(Typography::monospacedFamily(), 10.5, QFont::Bold,
                  IslandPalette::faded(IslandPalette::violet(), 0.95));
}

QTextCharFormat ChatFormats::marked(QTextCharFormat surrounding, MarkedText::Mark::Kind kind)
{
    using enum MarkedText::Mark::Kind;
    switch (kind) {
    case Code: {
        constexpr double sizeBesideText = 0.94; // the monospaced letters are wider
        const int size = surrounding.intProperty(QTextFormat::FontPixelSize);
        surrounding.setFontFamilies({Typography::monospacedFamily()});
        surrounding.setFontStyleStrategy(QFont::PreferNoShaping);
        surrounding.setProperty(QTextFormat::FontPixelSize, qRound(size * sizeBesideText));
        surrounding.setBackground(IslandPalette::white(0.09));
        break;
    }
    // Leaves a heading bold instead of lowering it to `DemiBold`.
    case Strong: surrounding.setFontWeight(std::max<int>(surrounding.fontWeight(), QFont::DemiBold)); break;
    case Emphasis: surrounding.setFontItalic(true); break;
    case Struck: surrounding.setFontStrikeOut(true); break;
    case Link: break; // formatted by `link`, and only if it may be opened
    }
    return surrounding;
}

QList<ChatFormats::Emoji> ChatFormats::emojiIn(const QString &text)
{
    // Keycaps match only in the order that `ChatDocument::write` gives them, with U+FE0F last. A
    // picture below U+1F300 needs something after it to match; alone it keeps the font of the
    // text. Positions count UTF-16 units, so a flag has length 4.
    static const Expression emoji(
        // a keycap, a flag, or the first picture
        uR"([0-9#*]\x{20E3}\x{FE0F}?|[\x{1F1E6}-\x{1F1FF}]{2}|[\x{203C}-\x{3299}\x{1F000}-\x{1FAFF}])"
        // with what colours it or is joined to it
        uR"((?:[\x{200D}\x{FE0F}\x{1F3FB}-\x{1F3FF}\x{E0020}-\x{E007F}]|(?<=\x{200D}).)++)"
        uR"(|[\x{1F300}-\x{1FAFF}])"); // other fonts have some of these in black
    QList<Emoji> found;
    for (const QRegularExpressionMatch &match : emoji->globalMatch(text))
        found << Emoji{match.capturedStart(), match.capturedLength()};
    return found;
}

QTextCharFormat ChatFormats::emoji(QTextCharFormat surrounding)
{
    surrounding.setFontFamilies({u"Noto Color Emoji"_s});
    // Joined emoji become one picture by shaping, which the format of code turns off.
    surrounding.setFontStyleStrategy(QFont::PreferDefault);
    surrounding.setFontWeight(QFont::Normal);
    return surrounding;
}

QTextCharFormat ChatFormats::link(QTextCharFormat surrounding, const QString &url)
{
    surrounding.setAnchor(true);
    surrounding.setAnchorHref(url);
    surrounding.setForeground(IslandPalette::blue());
    surrounding.setFontUnderline(true);
    return surrounding;
}
