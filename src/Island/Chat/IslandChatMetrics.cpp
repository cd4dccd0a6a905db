#include "Island/Chat/IslandChatMetrics.h"

#include "Agent/OrchestratorChatMessage.h"
#include "Island/Chat/FormattedChatBody.h"
#include "Island/IslandFonts.h"
#include "Platform/Text.h"
#include "Voice/SpeechSanitizer.h"

#include <QHash>
#include <QTextLayout>

#include <cmath>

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

constexpr TextStyle plainStyle{11.5, QFont::Medium, 2.5};
constexpr TextStyle leadStyle{12, QFont::DemiBold, 2.5};
constexpr TextStyle paragraphStyle{11.5, QFont::Normal, 2.5};
constexpr TextStyle itemStyle{11.5, QFont::Normal, 2};

double measure(QString text, const TextStyle &style, double width, double textScale)
{
    QFont font(IslandFonts::text);
    font.setPixelSize(qRound(style.size * textScale));
    font.setWeight(style.weight);
    QTextOption option;
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);

    QTextLayout layout(text.replace(u'\n', QChar::LineSeparator), font);
    layout.setTextOption(option);
    layout.beginLayout();
    double height = -style.lineSpacing;
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        line.setLineWidth(width);
        height += line.height() + style.lineSpacing;
    }
    layout.endLayout();
    return std::ceil(height);
}

bool beginsWithBullet(const QString &line)
{
    return line.startsWith("- "_L1) || line.startsWith(u"• ") || line.startsWith("* "_L1);
}

bool beginsWithNumber(const QString &line)
{
    return !line.isEmpty() && line.front().isNumber();
}

bool suggestsStructure(const QString &line)
{
    return beginsWithBullet(line) || line.startsWith(u'#') || line == SpeechSanitizer::codeFence
        || (beginsWithNumber(line) && line.contains(". "_L1));
}

std::optional<QString> listItem(const QString &line)
{
    if (beginsWithBullet(line))
        return line.mid(2).trimmed();
    const qsizetype dot = line.indexOf(u'.');
    if (beginsWithNumber(line) && dot >= 0 && QStringView(line).mid(dot + 1).startsWith(u' '))
        return line.mid(dot + 2).trimmed();
    return std::nullopt;
}

/// Adds up the blocks of a text with lists, headings or code, line by line.
class BodyHeight
{
public:
    BodyHeight(double width, double textScale) : m_width(width), m_textScale(textScale) {}

    void add(const QString &line)
    {
        const std::optional<QString> item = listItem(line);
        if (line == SpeechSanitizer::codeFence) {
            flushParagraph();
            m_isInCode = !m_isInCode;
            m_height += m_isInCode ? blockGap : 0;
            m_hasSeenStructure = true;
        } else if (m_isInCode) {
            m_height += codeLineHeight * m_textScale;
        } else if (item) {
            flushParagraph();
            m_height += (m_isInList ? itemGap : blockGap)
                + measure(*item, itemStyle, std::max(m_width - 17, 120.0), m_textScale);
            m_hasSeenStructure = true;
        } else if (line.isEmpty()) {
            flushParagraph();
        } else if (line.startsWith(u'#')) {
            flushParagraph();
            m_height += blockGap + headingHeight;
            m_hasSeenStructure = true;
        } else {
            m_paragraph << line;
        }
        m_isInList = item.has_value();
    }

    double finish()
    {
        flushParagraph();
        return m_height;
    }

private:
    void flushParagraph()
    {
        if (m_paragraph.isEmpty())
            return;
        const TextStyle &style = m_hasSeenStructure ? paragraphStyle : leadStyle;
        m_height += blockGap
            + measure(FormattedChatBody::paragraphOf(m_paragraph), style, std::max(m_width, 40.0), m_textScale);
        m_paragraph.clear();
    }

    double m_width;
    double m_textScale;
    double m_height = -blockGap; // the first block has no gap above it
    QStringList m_paragraph;
    bool m_isInList = false;
    bool m_isInCode = false;
    bool m_hasSeenStructure = false;
};

std::optional<double> structuredBodyHeight(const QString &text, double width, double textScale)
{
    QStringList lines = text.split(u'\n');
    for (QString &line : lines)
        line = line.trimmed();
    if (std::none_of(lines.cbegin(), lines.cend(), suggestsStructure))
        return std::nullopt;

    BodyHeight body(width, textScale);
    for (const QString &line : lines)
        body.add(line);
    return body.finish();
}

QString bubbleCacheKey(const QString &text, double width, double textScale)
{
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
    double height = feedPadding - messageGap;
    for (const OrchestratorChatMessage &message : messages) {
        height += messageGap + estimatedBubbleHeight(message.text, contentWidth, textScale);
        if (const auto images = double(std::min<qsizetype>(message.imagePaths.size(), 3)); images > 0)
            height += imageHeight * images + imageGap * (images - 1);
    }
    return height;
}

double IslandChatMetrics::estimatedBubbleHeight(const QString &text, double contentWidth, double textScale)
{
    static QHash<QString, double> bubbleHeightCache;

    const QString trimmed = text.trimmed();
    if (Text::isAmong(trimmed, {u"", u"…", u"...", u".."}))
        return thinkingBubbleHeight;

    const QString key = bubbleCacheKey(trimmed, contentWidth, textScale);
    if (const auto known = bubbleHeightCache.constFind(key); known != bubbleHeightCache.cend())
        return *known;

    // No more of a reply is shown, and this much is already higher than any panel.
    const QString measured = Text::first(trimmed, SpeechSanitizer::longestDisplayText);
    const std::optional<double> structured = structuredBodyHeight(measured, contentWidth, textScale);
    const double body =
        structured ? *structured : measure(measured, plainStyle, std::max(contentWidth, 40.0), textScale);
    if (bubbleHeightCache.size() >= cacheCapacity)
        bubbleHeightCache.clear();
    return bubbleHeightCache[key] = body + bubblePadding;
}
