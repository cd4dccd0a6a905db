#include "Island/Chat/ChatLinkPolicy.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

/// The address without the punctuation of its sentence. A closing bracket stays if the address has opened it.
static QStringView withoutClosingPunctuation(QStringView address)
{
    qsizetype unopened = address.count(u')') - address.count(u'(');
    while (QStringView(u".,;:!?'’]}*…").contains(address.back()) || (address.back() == u')' && unopened-- > 0))
        address.chop(1);
    return address;
}

QList<ChatLink> ChatLinkPolicy::linksIn(const QString &text)
{
    // "https://example.org/a", "mailto:ann@example.org", "www.example.org", "example.org/a". Without a scheme, only
    // endings that no file name has count.
    static const Expression address(
        uR"((?i)(?<scheme>\bhttps?://)[^\s<>"“”`。，、）\p{Cf}]++|(?<![\w@./:%+-])(?:)"
        uR"((?:mailto:)?(?<mail>[\w.%+-]{1,64}+@[\w-]++(?:\.[\w-]++){1,8}+)|)"
        uR"((?:www(?:\.[\w-]++){2,8}+|(?:[a-z\d-]++\.){1,8}(?:com|org|net|edu|gov|io|dev|ai)(?![\w-])))"
        uR"((?::\d++)?(?:/[^\s<>"“”`。，、）\p{Cf}]*+)?))");

    QList<ChatLink> links;
    for (const QRegularExpressionMatch &match : address->globalMatch(text)) {
        const QString written = withoutClosingPunctuation(match.capturedView()).toString();
        const bool isMail = match.hasCaptured(u"mail");
        const QUrl url(isMail                             ? "mailto:"_L1 + match.captured(u"mail")
                           : match.hasCaptured(u"scheme") ? written
                                                          : "https://"_L1 + written);
        if (url.isValid() && (isMail || !url.host().isEmpty()))
            links << ChatLink{match.capturedStart(), written.size(), url};
    }
    return links;
}
