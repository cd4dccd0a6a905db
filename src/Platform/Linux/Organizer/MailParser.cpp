/*
 * Turns the bytes of one mail into an `EmailMessageSnapshot` with GMime, whose functions are
 * resolved at run time. `parse` builds the message, has GMime hand its parts to `findBody`, which
 * gathers the readable text, then cleans the header fields and makes up an id if there is none.
 * `header` needs no library: it scans the raw lines, and `parse` uses it to see the whole "From"
 * line. Strings from GMime are copied into Qt types while the parsed message still lives. Whether
 * the mail is unread and when it came is left to the caller.
 */
#include "Platform/Linux/Organizer/MailParser.h"

#include "Platform/Expression.h"
#include "Platform/HtmlEntity.h"
#include "Platform/Text.h"

#include <QCryptographicHash>
#include <QLibrary>
#include <QUrl>

#include <gmime/gmime.h>

using namespace Qt::StringLiterals;

// clang-format off
#define GMIME_FUNCTIONS(F) \
    F(g_mime_init) F(g_mime_stream_mem_new_with_buffer) F(g_mime_parser_new_with_stream) \
    F(g_mime_parser_construct_message) F(g_mime_message_get_message_id) F(g_mime_message_get_subject) \
    F(g_mime_message_get_from) F(g_mime_message_get_reply_to) F(g_mime_message_get_to) F(g_mime_message_foreach) \
    F(g_mime_object_get_content_type) F(g_mime_content_type_is_type) F(g_mime_part_is_attachment) \
    F(g_mime_text_part_get_type) F(g_mime_text_part_get_text) F(g_mime_text_part_get_charset) \
    F(g_mime_text_part_set_charset) \
    F(internet_address_list_length) F(internet_address_list_get_address) F(internet_address_get_name) \
    F(internet_address_mailbox_get_type) F(internet_address_mailbox_get_addr) \
    F(g_type_check_instance_is_a) F(g_object_unref) F(g_free)
// clang-format on

namespace {

/// The functions of GMime, loaded at first use: linking it would slow every start of the program.
struct GMimeLibrary
{
#define GMIME_MEMBER(name) decltype(&::name) name##_ = nullptr;
    GMIME_FUNCTIONS(GMIME_MEMBER)
#undef GMIME_MEMBER
    bool isLoaded = true;
};

const GMimeLibrary &gmime()
{
    // Runs once for the process. GMime must be initialized before its other functions are used,
    // and that is done only if all names were found, as the pointer could be null otherwise. The
    // names from GLib are found through GMime's handle too, because the lookup includes the
    // libraries that it depends on.
    static const GMimeLibrary functions = [] {
        QLibrary library(u"gmime-3.0"_s, 0);
        GMimeLibrary found;
#define GMIME_RESOLVE(name)                                                      \
    found.name##_ = reinterpret_cast<decltype(&::name)>(library.resolve(#name)); \
    found.isLoaded &= found.name##_ != nullptr;
        GMIME_FUNCTIONS(GMIME_RESOLVE)
#undef GMIME_RESOLVE
        if (found.isLoaded)
            found.g_mime_init_();
        return found;
    }();
    return functions;
}

// Gives up one GObject reference at the end of the scope. A null object is fine: `std::unique_ptr`
// then calls no deleter.
template<typename T>
auto owned(T *object)
{
    return std::unique_ptr<T, void (*)(gpointer)>(object, gmime().g_object_unref_);
}

// GMime's types are C structs, so their kind is asked of GObject at run time. Null if the object
// is of another type.
template<typename T>
T *objectAs(void *object, GType type)
{
    return gmime().g_type_check_instance_is_a_(static_cast<GTypeInstance *>(object), type) ? static_cast<T *>(object)
                                                                                           : nullptr;
}

// Line breaks and other control characters become spaces, so a header can't spread over several
// lines of output. A null pointer, as for a missing header, gives an empty string.
QString oneLine(const char *text)
{
    static const Expression control(uR"(\p{Cc})");
    return Text::first(QString::fromUtf8(text).replace(control, u" "_s).simplified(), 1000);
}

/// Brackets in a name or a quoted address could make it look like another sender's: "boss@work.com <x>" <me@evil.com>.
QString withoutBrackets(const char *text)
{
    return oneLine(text).replace(u'<', u'(').replace(u'>', u')');
}

struct Mailbox
{
    QString name;
    QString address; ///< empty for a group
};

// Reads at most eight entries, however long the list is. A group isn't an
// `InternetAddressMailbox`, so its address stays empty.
QList<Mailbox> mailboxesOf(InternetAddressList *list)
{
    const GMimeLibrary &g = gmime();
    QList<Mailbox> mailboxes;
    for (int index = 0; index < std::min(g.internet_address_list_length_(list), 8); ++index) {
        InternetAddress *entry = g.internet_address_list_get_address_(list, index);
        auto *mailbox = objectAs<InternetAddressMailbox>(entry, g.internet_address_mailbox_get_type_());
        mailboxes << Mailbox{withoutBrackets(g.internet_address_get_name_(entry)),
                             withoutBrackets(mailbox ? g.internet_address_mailbox_get_addr_(mailbox) : nullptr)};
    }
    return mailboxes;
}

/// GMime reads a malformed "From" line only up to the fault. The mail provider may have checked an address behind that,
/// so the first such address is added to the senders.
QList<Mailbox> withOverlooked(QList<Mailbox> senders, const QByteArray &line)
{
    // Possessive repeats (`*+`) don't backtrack, so a long quote that is never closed fails
    // quickly.
    static const Expression quotedOrComment(uR"("(?:[^"\\]|\\.)*+"|\((?:[^()\\]|\\.)*+\))"); // "Ann, Sales" (at work)
    static const Expression address(uR"((?<![^\s<>(),;:"])[^\s<>(),;:"@]*+@[^\s<>(),;:"]*+)"); // ann@example.org
    const auto spelled = [](const QString &text) {
        return QString(text.section(u'@', 0, -2).toLower() + QLatin1String(QUrl::toAce(text.section(u'@', -1))));
    };
    if (senders.size() != 1)
        return senders;
    // Quoted names and comments go first, since an address inside them is only text.
    const QString bare = QString::fromUtf8(line).replace(quotedOrComment, u" "_s);
    for (const QRegularExpressionMatch &found : address->globalMatch(bare)) {
        if (spelled(found.captured()) != spelled(senders.first().address))
            return senders << Mailbox{{}, oneLine(found.captured().toUtf8().constData())};
    }
    return senders;
}

/// A mail with several senders names them all, so that no rule takes it for the mail of one of them.
QString senderText(const QList<Mailbox> &senders)
{
    if (senders.size() == 1 && senders.first().name.isEmpty())
        return senders.first().address;
    QStringList texts;
    for (const auto &[name, address] : senders)
        texts << u"%1 <%2>"_s.arg(name, address.isEmpty() ? u"?"_s : address).trimmed();
    return texts.join(", "_L1);
}

QString textOfHtml(QString html)
{
    // The `\z` branches also remove a comment or script whose end is missing, as in a mail that
    // was cut off.
    static const Expression unseen(uR"((?is)<!--.*?(?:-->|\z)|<(head|style|script)\b.*?(?:</\1\s*>|\z))");
    static const Expression lineEnd(uR"((?i)<(?:br|/p|/div|/tr|/li|/h\d)\b[^<>]*>)");
    static const Expression cellEnd(uR"((?i)</t[dh]\b[^<>]*> *)"); // without a gap, cells "2" and "15.00" read 215.00
    static const Expression tag(uR"(<[^<>]*>)");
    static const Expression gap(uR"( ?\n\s*)");
    // Newsletters put hundreds of invisible characters behind their first line, to keep the rest out of previews.
    static const Expression padding(uR"([\s\x{AD}\x{34F}\x{200B}-\x{200F}\x{2060}\x{FEFF}]{6,})");
    // The order matters. Line breaks in the source mean nothing in HTML, so `simplified` folds
    // them before the tags that end a line put in real ones. Entities are decoded after the tags
    // are gone, so that "&lt;b&gt;" stays as the text "<b>". Padding is often written as entities,
    // so it is looked for last.
    html = html.remove(unseen).simplified().replace(lineEnd, u"\n"_s).replace(cellEnd, u" "_s).remove(tag);
    return HtmlEntity::decoded(html.replace(gap, u"\n"_s)).replace(padding, u"\n"_s).replace(u'\xA0', u' ');
}

/// The text, also of mails without a character set in their header: many in Japanese name it only within the HTML, or
/// not at all.
QString contentOf(GMimeTextPart *part)
{
    static const Expression charset(uR"((?i)<meta\b[^<>]*\bcharset\s*=\s*["']?([\w.:\-]+))");
    const GMimeLibrary &g = gmime();
    // Called again once the character set is known, because GMime converts the text by the set
    // that the part has at that time.
    const auto read = [&g, part] {
        return QByteArray(
            std::unique_ptr<char, void (*)(gpointer)>(g.g_mime_text_part_get_text_(part), g.g_free_).get());
    };
    const QByteArray content = read();
    // These bytes are plain ASCII and would pass as valid UTF-8, so they need a test of their own.
    const bool isShifted = content.contains("\x1b$B"); // as ISO-2022-JP begins a stretch of Japanese
    if (g.g_mime_text_part_get_charset_(part) || (!isShifted && Text::fromUtf8(content)))
        return QString::fromUtf8(content);
    const QByteArray named = charset->match(QString::fromLatin1(content)).captured(1).toLatin1();
    // Latin-1 is the last resort, as it has a character for each byte and can't fail.
    if (named.isEmpty() && !isShifted)
        return QString::fromLatin1(content);
    g.g_mime_text_part_set_charset_(part, isShifted ? "iso-2022-jp" : named.constData());
    return QString::fromUtf8(read());
}

/// Programs put attachments between the lines, so plain text may come in several parts. HTML behind it mostly says the
/// same again.
void findBody(GMimeObject *, GMimeObject *part, gpointer into)
{
    // Points to the `body` in `parse`, which grows from call to call.
    auto &body = *static_cast<QString *>(into);
    const GMimeLibrary &g = gmime();
    auto *text = objectAs<GMimeTextPart>(part, g.g_mime_text_part_get_type_());
    if (!text || g.g_mime_part_is_attachment_(&text->parent_object))
        return;
    const auto is = [&g, type = g.g_mime_object_get_content_type_(part)](const char *kind) {
        return g.g_mime_content_type_is_type_(type, "text", kind);
    };
    // The first text part that isn't empty sets the body, and later ones are added only if they
    // are plain. Plain text followed by HTML gives the plain text alone; HTML followed by a plain
    // footer gives both.
    if (!body.isEmpty() && !is("plain"))
        return;
    const QString content = contentOf(text);
    body = QString(body + "\n\n"_L1 + (is("html") ? textOfHtml(content) : content).trimmed()).trimmed();
}

// The same mail gets the same id at each reading, so another choice or order of the fields would
// change the ids. Eight bytes of the hash are written as a decimal number.
QString madeUpId(const EmailMessageSnapshot &message)
{
    const QString key = message.subject + u'|' + message.sender + u'|' + Text::first(message.bodyPreview, 40);
    return QString::number(
        QCryptographicHash::hash(key.toUtf8(), QCryptographicHash::Sha256).first(8).toHex().toULongLong(nullptr, 16));
}

} // namespace

QByteArray MailParser::header(const QByteArray &mail, const QByteArray &name)
{
    std::optional<QByteArray> value;
    for (qsizetype begin = 0, end = 0; (end = mail.indexOf('\n', begin)) >= 0; begin = end + 1) {
        // A view into `mail`, without a copy. `sliced` and `+=` below copy what is kept.
        const QByteArray line = QByteArray::fromRawData(mail.constData() + begin, end - begin);
        const bool isContinued = line.startsWith(' ') || line.startsWith('\t');
        // Ends at the empty line behind the headers, or at the first line that doesn't continue
        // the value found. "Subject: a" followed by " b" gives "a b".
        if (line.isEmpty() || line == "\r" || (value && !isContinued))
            break;
        if (value)
            *value += line;
        else if (line.indexOf(':') == name.size() && qstrnicmp(line.constData(), name.constData(), name.size()) == 0)
            value = line.sliced(name.size() + 1);
    }
    return value.value_or(QByteArray()).simplified();
}

bool MailParser::isAvailable()
{
    return gmime().isLoaded;
}

std::optional<EmailMessageSnapshot> MailParser::parse(const QByteArray &mail)
{
    const GMimeLibrary &g = gmime();
    if (!g.isLoaded || mail.isEmpty())
        return std::nullopt;
    const auto stream = owned(g.g_mime_stream_mem_new_with_buffer_(mail.constData(), size_t(mail.size())));
    const auto parser = owned(g.g_mime_parser_new_with_stream_(stream.get()));
    const auto parsed = owned(g.g_mime_parser_construct_message_(parser.get(), nullptr));
    if (!parsed)
        return std::nullopt;

    // Has to stay alive and in place during the walk, as `findBody` writes through its address.
    QString body;
    g.g_mime_message_foreach_(parsed.get(), findBody, &body);
    const auto senders = withOverlooked(mailboxesOf(g.g_mime_message_get_from_(parsed.get())), header(mail, "From"));
    EmailMessageSnapshot message{.id = oneLine(g.g_mime_message_get_message_id_(parsed.get())),
                                 .subject = oneLine(g.g_mime_message_get_subject_(parsed.get())),
                                 .sender = senderText(senders),
                                 .recipient = mailboxesOf(g.g_mime_message_get_to_(parsed.get())).value(0).address,
                                 .bodyPreview = Text::clipped(body.replace("\r\n"_L1, "\n"_L1), longestText),
                                 .replyTo = mailboxesOf(g.g_mime_message_get_reply_to_(parsed.get())).value(0).address};
    // Comes last, because the made-up id is computed from the subject, sender and text set above.
    if (message.id.isEmpty())
        message.id = madeUpId(message);
    return message;
}
