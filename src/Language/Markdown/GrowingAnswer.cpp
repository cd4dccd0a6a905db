#include "Language/Markdown/GrowingAnswer.h"

#include "Language/CodeFences.h"
#include "Language/Markdown/Markdown.h"

using namespace ChatBlocks;
using namespace Qt::StringLiterals;

/// Where the last part of a text begins that more text may still change: at the last paragraph below a blank line,
/// if that is no code or list, and no bold line above it may be its heading.
static qsizetype settledLength(QStringView text)
{
    CodeFences fences;
    qsizetype settled = 0;
    bool isBelowBlank = false, isBelowBold = false;
    for (qsizetype start = 0, end = 0; start < text.size(); start = end + 1) {
        end = text.indexOf(u'\n', start);
        if (end < 0)
            end = text.size();
        const QStringView line = text.sliced(start, end - start);
        const bool isBlank = line.trimmed().isEmpty();
        if (isBelowBlank && !isBelowBold && !isBlank && line.front().isLetter() && !fences.isOpen())
            settled = start;
        fences.isFence(line);
        isBelowBlank = isBlank;
        if (!isBlank)
            isBelowBold = line.startsWith(u"**");
    }
    return settled;
}

QList<ChatBlock> GrowingAnswer::read(const QString &text)
{
    if (!text.startsWith(m_settledText))
        *this = {};
    const auto withPart = [this](const QString &part) {
        QList<ChatBlock> blocks = Markdown::read(part);
        if (const auto *lead = std::get_if<Lead>(&blocks.constFirst())) {
            if (lead->text.text.isEmpty())
                blocks.removeFirst();
            else if (!m_settledBlocks.isEmpty())
                blocks.first() = Paragraph{MarkedText(lead->text)};
        }
        return m_settledBlocks + blocks;
    };
    // "[1]: https://a.org" at the foot is the address of a link further up.
    if (text.contains("]: http"_L1) || text.contains("]: <http"_L1)) {
        *this = {};
        return Markdown::read(text);
    }
    QString rest = text.sliced(m_settledText.size());
    if (const qsizetype settled = settledLength(rest); settled > 0) {
        const QString part = rest.first(settled);
        m_settledBlocks = withPart(part);
        m_settledText += part;
        rest = rest.sliced(settled);
    }
    const QList<ChatBlock> blocks = withPart(rest);
    return blocks.isEmpty() ? QList<ChatBlock>{Lead{}} : blocks;
}
