/*
 * Splits the raw bytes of a request into method, path, headers and body, or tells how many bytes
 * are missing at least. The text check covers the body too, so a body that isn't UTF-8 never
 * parses.
 */
#include "App/Automation/HTTPRequest.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

static QHash<QString, QString> headersOf(QStringView lines)
{
    QHash<QString, QString> headers;
    for (const QStringView line : lines.tokenize(u"\r\n")) {
        // Lines without a colon are skipped, and of two headers with the same name the later one
        // stays.
        if (const qsizetype colon = line.indexOf(u':'); colon >= 0)
            headers.insert(line.first(colon).trimmed().toString().toLower(),
                           line.sliced(colon + 1).trimmed().toString());
    }
    return headers;
}

Result<HTTPRequest, HTTPRequest::Incomplete> HTTPRequest::parse(const QByteArray &bytes)
{
    const qsizetype headSize = bytes.indexOf(endOfHead);
    if (headSize < 0 || !Text::fromUtf8(bytes))
        return Incomplete();

    const QString head = QString::fromUtf8(bytes.constData(), headSize);
    // Without headers indexOf gives -1, for which left() returns the whole text. The cut at the
    // question mark below relies on this too.
    const QStringView firstLine = QStringView(head).left(head.indexOf("\r\n"_L1));
    const QList<QStringView> words = firstLine.split(u' ', Qt::SkipEmptyParts);
    if (words.size() < 2)
        return Incomplete{std::numeric_limits<qint64>::max()};

    HTTPRequest request{.method = words[0].toString(),
                        .path = words[1].left(words[1].indexOf(u'?')).toString(),
                        .headers = headersOf(QStringView(head).sliced(firstLine.size())),
                        .body = bytes.sliced(headSize + endOfHead.size())};
    // With 10 bytes declared and 4 received, 6 are missing. An absent length counts as 0.
    const qint64 declared = Text::toWholeNumber(request.headers.value(u"content-length"_s)).value_or(0);
    if (request.body.size() < declared)
        return Incomplete{declared - request.body.size()};
    return request;
}
