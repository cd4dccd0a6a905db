#pragma once

#include <QByteArray>
#include <QJsonObject>

#include <iterator>

/// The objects in a text of JSON lines, read one by one: `for (const QJsonObject &row : JsonLines(tail))`. A line that
/// is not one whole object is left out, such as the first one if the text was cut, or the last one while it is being
/// written.
class JsonLines
{
public:
    class Iterator
    {
    public:
        explicit Iterator(QByteArrayView rest) : m_rest(rest) { ++*this; }
        const QJsonObject &operator*() const { return m_object; }
        Iterator &operator++();
        bool operator==(std::default_sentinel_t) const { return m_isOver; }

    private:
        QByteArrayView m_rest;
        QJsonObject m_object;
        bool m_isOver = false;
    };

    explicit JsonLines(QByteArray text) : m_text(std::move(text)) {}
    explicit JsonLines(const QString &text) : JsonLines(text.toUtf8()) {}
    Iterator begin() const { return Iterator(m_text); }
    std::default_sentinel_t end() const { return {}; }

    /// The lines that begin like an object, not yet parsed, since most callers need only a few. They point into `text`.
    static QList<QByteArrayView> newestFirst(QByteArrayView text);
    /// Empty unless the line is one whole object.
    static QJsonObject object(QByteArrayView line);

private:
    QByteArray m_text;
};
