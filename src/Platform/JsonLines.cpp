#include "Platform/JsonLines.h"

#include "Platform/Json.h"

JsonLines::Iterator &JsonLines::Iterator::operator++()
{
    while (!m_rest.isEmpty()) {
        const qsizetype feed = m_rest.indexOf('\n');
        const QByteArrayView line = feed < 0 ? m_rest : m_rest.first(feed);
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
