#include "Platform/Linux/X11/XProperty.h"

constexpr uint32_t mostWords = 16384;

/// X's old form of text, in which xterm writes its titles: Latin-1 with stretches of UTF-8. Characters of other sets
/// are left out.
static QString fromCompoundText(const QByteArray &bytes)
{
    const QList<QByteArray> stretches = bytes.split('\x1b');
    QString text = QString::fromLatin1(stretches.first());
    for (const QByteArray &stretch : stretches.mid(1)) {
        if (stretch.startsWith("%G"))
            text += QString::fromUtf8(stretch.mid(2));
        else if (stretch.startsWith("%@") || stretch.startsWith("(B") || stretch.startsWith("-A"))
            text += QString::fromLatin1(stretch.mid(2));
    }
    return text;
}

XProperty::XProperty(XConnection &x, xcb_window_t window, xcb_atom_t name)
    : m_x(x), m_asked(xcb_get_property(x.xcb(), false, window, name, XCB_GET_PROPERTY_TYPE_ANY, 0, mostWords))
{
}

XProperty::~XProperty()
{
    if (!m_isAnswered)
        xcb_discard_reply(m_x.xcb(), m_asked.sequence);
}

QList<quint32> XProperty::numbers()
{
    const auto *found = reply(32);
    if (!found)
        return {};
    const auto *first = static_cast<const quint32 *>(xcb_get_property_value(found));
    return {first, first + found->value_len};
}

QString XProperty::text()
{
    const auto *found = reply(8);
    if (!found)
        return {};
    const QByteArrayView bytes(static_cast<const char *>(xcb_get_property_value(found)), found->value_len);
    return found->type == m_x.ewmh()->UTF8_STRING ? QString::fromUtf8(bytes) : fromCompoundText(bytes.toByteArray());
}

const xcb_get_property_reply_t *XProperty::reply(int bitsEach)
{
    if (!std::exchange(m_isAnswered, true))
        m_reply = m_x.reply(xcb_get_property_reply, m_asked);
    return m_reply && m_reply->format == bitsEach ? m_reply.get() : nullptr;
}

QString windowManager(XConnection &x)
{
    if (!x.isOpen())
        return {};
    const QList<quint32> its = XProperty(x, x.root(), x.ewmh()->_NET_SUPPORTING_WM_CHECK).numbers();
    return its.isEmpty() ? QString() : XProperty(x, its.constFirst(), x.ewmh()->_NET_WM_NAME).text();
}
