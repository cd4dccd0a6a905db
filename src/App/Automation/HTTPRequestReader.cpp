/*
 * Collects the bytes of one request as they arrive and parses them once they can be complete. To
 * spare work on large bodies, it doesn't search or check the older bytes again, apart from a short
 * overlap, and doesn't parse again until the missing bytes have come.
 */
#include "App/Automation/HTTPRequestReader.h"

/// Where the last character begins. It has up to four bytes, and some may still be on their way.
static qsizetype startOfLastCharacter(QByteArrayView text)
{
    qsizetype start = std::max<qsizetype>(text.size() - 1, 0);
    while (start > 0 && text.size() - start < 4 && (text[start] & 0xc0) == 0x80)
        --start;
    return start;
}

std::optional<HTTPRequest> HTTPRequestReader::add(const QByteArray &bytes)
{
    // Goes back four bytes, since the end of the head may be split between two arrivals.
    const qsizetype searched = std::max<qsizetype>(m_bytes.size() - HTTPRequest::endOfHead.size(), 0);
    m_bytes += bytes;
    m_missingBytes -= bytes.size();
    m_hasHead = m_hasHead || m_bytes.indexOf(HTTPRequest::endOfHead, searched) >= 0;
    if (!isTextSoFar() || !m_hasHead || m_missingBytes > 0)
        return std::nullopt;

    const auto request = HTTPRequest::parse(m_bytes);
    if (request)
        return *request;
    m_missingBytes = request.error().missingBytes;
    return std::nullopt;
}

bool HTTPRequestReader::isTextSoFar()
{
    const QByteArrayView unchecked = QByteArrayView(m_bytes).sliced(m_textSize);
    const qsizetype last = startOfLastCharacter(unchecked);
    m_canBeText = m_canBeText && unchecked.first(last).isValidUtf8();
    if (!m_canBeText)
        return false;
    // The last character is checked again next time. If only the first byte of a two-byte
    // character has come, the result is false for now, but m_canBeText stays true.
    m_textSize += last;
    return unchecked.sliced(last).isValidUtf8();
}
