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
    /// Where the mail that `previous` gave begins.
    qint64 position() const { return m_mailEnd; }
    /// The beginning of the mail whose "From " line stands at `begin`; none if there is no such line.
    std::optional<QByteArray> mailAt(qint64 begin);

private:
    std::optional<qint64> previousSeparator();

    QFile m_file;
    qint64 m_mailEnd = 0;
    qint64 m_windowBegin = 0;
    QList<qint64> m_separators; ///< found in the part that was read last, and not yet passed
};
