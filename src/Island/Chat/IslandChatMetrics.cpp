/*
 * Estimates heights by measuring text without any view. `estimatedChatFeedHeight` adds up the
 * messages' bubbles and images, or returns a fixed height while busy or without messages.
 * `estimatedBubbleHeight` reads a text into blocks and lets `BodyHeight` visit them, where prose,
 * list items and quotes are laid out by `measure`, while headings, code and tables count by fixed
 * line heights. The results are kept in a cache shared by all calls.
 */
#include "Island/Chat/IslandChatMetrics.h"

#include "Agent/OrchestratorChatMessage.h"
#include "Island/IslandFonts.h"
#include "Language/Markdown/Markdown.h"
#include "Platform/Text.h"
#include "Voice/SpeechSanitizer.h"

#include <QHash>
#include <QTextLayout>

#include <cmath>

using namespace ChatBlocks;
using namespace Qt::StringLiterals;

namespace {

constexpr double busyFeedHeight = 360;
constexpr double emptyFeedHeight = 86;
constexpr double feedPadding = 30;
constexpr double islandInsets = 208;
constexpr double messageGap = 6;
constexpr double imageHeight = 120;
constexpr double imageGap = 6;
constexpr double thinkingBubbleHeight = 46;
constexpr double bubblePadding = 28;
constexpr double blockGap = 7;
constexpr double itemGap = 5;
constexpr double headingHeight = 18;
constexpr double codeLineHeight = 17;
constexpr qsizetype cacheCapacity = 200;

struct TextStyle
{
    double size;
    QFont::Weight weight;
    double lineSpacing;
};

constexpr TextStyle leadStyle{12, QFont::DemiBold, 2.5};
constexpr TextStyle paragraphStyle{11.5, QFont::Normal, 2.5};
constexpr TextStyle itemStyle{11.5, QFont::Normal, 2};

// Lays the text out as it would wrap at `width`. `textScale` enlarges the font but not the space
// between lines.
double measure(QString text, const TextStyle &style, double width, double textScale)
{
    QFont font(IslandFonts::text);
    font.setPixelSize(qRound(style.size * textScale));
    font.setWeight(style.weight);
    QTextOption option;
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);

    // `QTextLayout` breaks at a line separator, not at a newline.
    QTextLayout layout(text.replace(u'\n', QChar::LineSeparator), font);
    layout.setTextOption(option);
    layout.beginLayout();
    // Starts one spacing short, as the loop adds one for each line: three lines of 14 with 2.5
    // between them give 47.
    double height = -style.lineSpacing;
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        // The width has to be set before the height is read and the next line is created, because
        // it decides where this line ends.
        line.setLineWidth(width);
        height += line.height() + style.lineSpacing;
    }
    layout.endLayout();
    return std::ceil(height);
}

/// Adds up the blocks of an answer.
struct BodyHeight
{
    double width;
    double textScale;
    double height = -blockGap; // the first block has no gap above it

    void operator()(const Lead &lead) { add(lead.text, leadStyle); }
    void operator()(const Paragraph &paragraph) { add(paragraph.text, paragraphStyle); }
    void operator()(const Heading & /*heading*/) { height += blockGap + headingHeight; }
    void operator()(const Code &code) { height += blockGap + codeLineHeight * textScale * double(code.lines.size()); }

    void operator()(const Bullets &list)
    {
        // Compares addresses, so an item with the same text as the first isn't mistaken for it.
        // This needs the loop to run by reference.
        for (const Item &item : list.items)
            addItem(item.text, &item == &list.items.constFirst());
    }

    void operator()(const Quote &quote)
    {
        for (const MarkedText &line : quote.lines)
            addItem(line, &line == &quote.lines.constFirst());
    }

    void operator()(const Table &table)
    {
        constexpr double rowHeight = 20;
        // The 1 is the header: three rows below it make 80 at scale 1, plus the gap.
        height += blockGap + rowHeight * textScale * double(1 + table.rows.size());
    }

private:
    void add(const MarkedText &text, const TextStyle &style)
    {
        height += blockGap + measure(text.text, style, std::max(width, 40.0), textScale);
    }

    void addItem(const MarkedText &text, bool isFirst)
    {
        // The 17 is taken off the width available to the text: of 300, it gets 283. The lower
        // limit keeps a very narrow width from giving an enormous height.
        height +=
            (isFirst ? blockGap : itemGap) + measure(text.text, itemStyle, std::max(width - 17, 120.0), textScale);
    }
};

QString bubbleCacheKey(const QString &text, double width, double textScale)
{
    // Widths are rounded down to an even number, so 400 and 401 share an entry and a resize by a
    // pixel needn't measure anew. The text is represented by its hash and length.
    return u"%1|%2|%3|%4"_s.arg(std::lround(width) / 2 * 2).arg(qHash(text)).arg(text.size()).arg(textScale);
}

} // namespace

double IslandChatMetrics::estimatedChatFeedHeight(const QList<OrchestratorChatMessage> &messages, double islandWidth,
                                                  bool isBusy, double textScale)
{
    if (isBusy)
        return busyFeedHeight;
    if (messages.isEmpty())
        return emptyFeedHeight;

    const double contentWidth = std::max(islandWidth - islandInsets, 200.0);
    // One gap less, since the loop adds one before each message: three messages have two gaps.
    double height = feedPadding - messageGap;
    for (const OrchestratorChatMessage &message : messages) {
        height += messageGap + estimatedBubbleHeight(message.answer().shown(), contentWidth, textScale);
        // At most three images count: two take 246, five take 372. Without the check for 0, a
        // message with no images would lose a gap.
        if (const auto images = double(std::min<qsizetype>(message.imagePaths.size(), 3)); images > 0)
            height += imageHeight * images + imageGap * (images - 1);
    }
    return height;
}

double IslandChatMetrics::estimatedBubbleHeight(const QString &text, double contentWidth, double textScale)
{
    static QHash<QString, double> bubbleHeightCache;

    // Trimmed before the key is made, so texts that differ only in outer white space share an
    // entry.
    const QString trimmed = text.trimmed();
    if (Text::isAmong(trimmed, {u"", u"…", u"...", u".."}))
        return thinkingBubbleHeight;

    const QString key = bubbleCacheKey(trimmed, contentWidth, textScale);
    if (const auto known = bubbleHeightCache.constFind(key); known != bubbleHeightCache.cend())
        return *known;

    BodyHeight body{contentWidth, textScale};
    for (const ChatBlock &block : Markdown::read(SpeechSanitizer::cutForDisplay(trimmed)))
        std::visit(body, block);
    // A full cache is emptied as a whole, which costs no more than measuring the visible texts
    // again.
    if (bubbleHeightCache.size() >= cacheCapacity)
        bubbleHeightCache.clear();
    // The padding is part of the cached height, so a hit can be returned as it is.
    return bubbleHeightCache[key] = body.height + bubblePadding;
}
