/*
 * Finds the mails of an mbox by their "From " lines, without loading the whole file. Going
 * backwards, it reads one window after the other, collects the separators in it and hands them out
 * from the last to the first. Each accepted separator then becomes the end of the next older mail.
 * A mail at a known place can be read in between, since every read seeks first.
 */
#include "Platform/Linux/Organizer/MboxReader.h"

#include "Platform/Linux/Organizer/MailParser.h"

#include <QFileInfo>

#include <cstring>

constexpr QByteArrayView separator = "\nFrom ";
constexpr qint64 windowBytes = 256 * 1024;

MboxReader::MboxReader(const QString &path) : m_file(path)
{
    if (QFileInfo(path).isFile() && m_file.open(QIODevice::ReadOnly))
        m_mailEnd = m_windowBegin = m_file.size();
}

std::optional<qint64> MboxReader::previousSeparator()
{
    while (m_separators.isEmpty() && m_windowBegin > 0) {
        // Five bytes more than the window: enough for a separator that begins before the edge, too
        // few to find one at the edge twice.
        const qint64 end = m_windowBegin + separator.size() - 1; // a separator may lie across the edge
        m_windowBegin = std::max<qint64>(0, m_windowBegin - windowBytes);
        m_file.seek(m_windowBegin);
        const QByteArray window = m_file.read(end - m_windowBegin);
        // The first mail has no line end before it.
        if (m_windowBegin == 0 && window.startsWith(separator.sliced(1)))
            m_separators << 0;
        // `++at` steps over the line end, so the "F" is noted: a match at 99 gives 100.
        for (const char *at = window.cbegin();
             (at = static_cast<const char *>(
                  ::memmem(at, size_t(window.cend() - at), separator.data(), separator.size())));)
            m_separators << m_windowBegin + (++at - window.cbegin());
    }
    return m_separators.isEmpty() ? std::nullopt : std::optional(m_separators.takeLast());
}

/// Tells the beginning of a mail from a line of text that begins with "From " too: only a mail goes on with a header.
static bool beginsWithHeader(QByteArrayView mail)
{
    // "Subject: x" passes, "he said: no" fails for its blank. A line end before the colon fails
    // too, so the first line decides.
    const qsizetype colon = mail.first(std::min<qsizetype>(mail.size(), 80)).indexOf(':');
    return colon > 0 && std::all_of(mail.begin(), mail.begin() + colon, [](char each) { return each > ' '; });
}

std::optional<QByteArray> MboxReader::previous()
{
    while (const auto begin = previousSeparator()) {
        m_file.seek(*begin);
        m_file.readLine(1000);
        if (!beginsWithHeader(m_file.peek(80)))
            continue;
        // A skipped "From " line leaves `m_mailEnd` alone and so remains text of its mail.
        const qint64 size = std::exchange(m_mailEnd, *begin) - m_file.pos();
        return m_file.read(std::clamp<qint64>(size, 0, MailParser::readBytes));
    }
    return std::nullopt;
}

std::optional<QByteArray> MboxReader::mailAt(qint64 begin)
{
    m_file.seek(begin);
    if (!m_file.readLine(1000).startsWith("From "))
        return std::nullopt;
    QByteArray mail = m_file.read(MailParser::readBytes);
    for (qsizetype end = 0; (end = mail.indexOf(separator, end)) >= 0; ++end) {
        const qsizetype lineEnd = mail.indexOf('\n', end + 1);
        // If the text read breaks off within the "From " line, nothing can be checked, and the
        // line counts as a separator.
        if (lineEnd < 0 || beginsWithHeader(QByteArrayView(mail).sliced(lineEnd + 1))) {
            mail.truncate(end + 1);
            break;
        }
    }
    return mail;
}
