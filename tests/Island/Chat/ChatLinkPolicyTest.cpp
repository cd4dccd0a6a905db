#include "Island/Chat/ChatLinkPolicy.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(ChatLinkPolicy, findsWebAndMailAddressesOnly)
{
    const struct { QString text, written, url; } cases[] = {
        {u"the log (https://a.org/x?y=1)."_s, u"https://a.org/x?y=1"_s, u"https://a.org/x?y=1"_s},
        {u"(http://a.org/x_(y)), yes"_s, u"http://a.org/x_(y)"_s, u"http://a.org/x_(y)"_s},
        {u"👩‍💻 www.a.de/b!"_s, u"www.a.de/b"_s, u"https://www.a.de/b"_s},
        {u"at example.com."_s, u"example.com"_s, u"https://example.com"_s},
        {u"ask jo.b@example.com."_s, u"jo.b@example.com"_s, u"mailto:jo.b@example.com"_s},
        {u"file:///a.com/b ssh://a.com javascript:go() main.cpp a.command https://..."_s},
    };
    for (const auto &[text, written, url] : cases) {
        const QList<ChatLink> links = ChatLinkPolicy::linksIn(text);
        ASSERT_EQ(links.size(), url.isEmpty() ? 0 : 1) << text.toStdString();
        for (const ChatLink &link : links) {
            EXPECT_EQ(text.mid(link.start, link.length), written);
            EXPECT_EQ(link.url.toString(), url);
        }
    }
}
