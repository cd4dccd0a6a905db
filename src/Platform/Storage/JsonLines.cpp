/*
 * Walks through JSON lines in two ways. The iterator parses forward and stops at each object, the
 * first one already when it is constructed; `newestFirst` only cuts the text into lines, for
 * `object` to parse those that are needed.
 */
#include "Platform/Storage/JsonLines.h"

#include "Platform/Json.h"

#include <algorithm>

JsonLines::Iterator &JsonLines::Iterator::operator++()
{
    while (!m_rest.isEmpty()) {
        const qsizetype feed = m_rest.indexOf('\n');
        const QByteArrayView line = feed < 0 ? m_rest : m_rest.first(feed);
        // Without a line feed the rest becomes empty, which ends the loop next time.
        m_rest = m_rest.sliced(feed < 0 ? m_rest.size() : feed + 1);

        const QJsonValue value = Json::parse(line);
        if (value.isObject()) {
            m_object = value.toObject();
            return *this;
        }
    }
    m_isOver = true;
    return *this;
}

QList<QByteArrayView> JsonLines::newestFirst(QByteArrayView text)
{
    QList<QByteArrayView> lines;
    for (qsizetype start = 0; start < text.size();) {
        const qsizetype feed = text.indexOf('\n', start);
        const qsizetype end = feed < 0 ? text.size() : feed;
        // An empty line shows its own line feed here and is skipped.
        if (text[start] == '{')
            lines << text.sliced(start, end - start);
        start = end + 1;
    }
    std::reverse(lines.begin(), lines.end());
    return lines;
}

QJsonObject JsonLines::object(QByteArrayView line)
{
    return Json::parse(line).toObject();
}
