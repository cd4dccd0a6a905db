#pragma once

#include "App/Automation/HTTPRequest.h"

#include <optional>

/// Puts a request together from the bytes that arrive. Until it can be complete, only new bytes are looked at: a caller
/// who sends much, and then single bytes, can't hold up the main thread.
class HTTPRequestReader
{
public:
    /// The request, once it is complete.
    std::optional<HTTPRequest> add(const QByteArray &bytes);
    bool isOversized() const { return m_bytes.size() > 524'288; }

private:
    bool isTextSoFar();

    QByteArray m_bytes;
    qsizetype m_textSize = 0; ///< of the beginning that is known to be UTF-8
    bool m_canBeText = true;
    bool m_hasHead = false;
    qint64 m_missingBytes = 0;
};
