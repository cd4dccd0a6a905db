#pragma once

#include <QFile>

#include <optional>

/// Walks through an mbox from its end, where the newest mail is. Its size does not matter.
class MboxReader
{
public:
    explicit MboxReader(const QString &path);

    bool isOpen() const { return m_file.isOpen(); }
    /// The beginning of the next older mail, without its "From " line.
    std::optional<QByteArray> previous();
    /// Where that mail begins.
    qint64 position() const { return m_mailEnd; }
    /// The beginning of the mail whose "From " line is there; none if none is.
    std::optional<QByteArray> mailAt(qint64 begin);

private:
    std::optional<qint64> previousSeparator();

    QFile m_file;
    qint64 m_mailEnd = 0;
    qint64 m_windowBegin = 0;
    QList<qint64> m_separators; ///< those of the window that are still to come
};
