#include "Desktop/Workspace/LineReader.h"

#include "Platform/Expression.h"

#include <QFileInfo>

constexpr qint64 chunkSize = 64 << 10;

LineReader::LineReader(const QString &path, const ToolDeadline &deadline) : m_deadline(deadline), m_file(path)
{
    m_hasFailed = !QFileInfo(path).isFile() || !m_file.open(QIODevice::ReadOnly | QIODevice::Unbuffered);
}

std::optional<QByteArray> LineReader::next()
{
    if (m_hasFailed || m_hasEnded)
        return std::nullopt;
    QByteArray line;
    while (!m_hasEnded) {
        const qsizetype lineFeed = m_chunk.indexOf('\n', m_position);
        if (line.size() <= longestLine)
            line += QByteArrayView(m_chunk).sliced(m_position, (lineFeed < 0 ? m_chunk.size() : lineFeed) - m_position);
        m_position = lineFeed + 1;
        if (lineFeed >= 0)
            break;
        m_chunk = m_file.read(chunkSize);
        m_hasEnded = m_chunk.isEmpty();
        m_hasFailed = m_file.error() != QFile::NoError || m_deadline.isOver();
        if (m_hasFailed)
            return std::nullopt;
    }
    if (line.size() > longestLine) {
        qsizetype end = longestLine;
        while (end > longestLine - 3 && (line[end] & 0xC0) == 0x80)
            --end;
        line.truncate(end);
    }
    lookForKey(line);
    return line;
}

void LineReader::lookForKey(const QByteArray &line)
{
    // Code that only mentions a key goes on otherwise than with one word a line.
    static const Expression ofKey(uR"(\A\W*[\w+/=\\]*\W*\z)");
    m_isInKey = m_isKeyOpen && QString::fromLatin1(line).contains(ofKey);
    m_isKeyOpen =
        m_isInKey || (line.contains("PRIVATE KEY") && line.lastIndexOf("-----BEGIN ") > line.lastIndexOf("-----END "));
}
