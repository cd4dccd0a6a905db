#pragma once

#include "Island/Chat/ChatEdit.h"

#include <QPointer>
#include <QQuickTextDocument>
#include <QtQml/qqmlregistration.h>

/// Writes a section of a reply into a text view, as formatted text and never as markup. Only changed lines are written
/// and laid out again.
class ChatDocument : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ChatSection section READ section WRITE setSection NOTIFY written)
    Q_PROPERTY(bool hasLinks READ hasLinks NOTIFY written)
    Q_PROPERTY(QList<QPoint> code READ code NOTIFY written)

public:
    ChatDocument();

    ChatSection section() const { return m_section; }
    void setSection(const ChatSection &section);
    bool hasLinks() const { return !m_links.isEmpty(); }
    /// For each block of code, where it starts (x) and ends (y) in the text.
    QList<QPoint> code() const;

    Q_INVOKABLE void writeInto(QQuickTextDocument *document);
    /// A list of maps with `start`, `end` and `url`.
    Q_INVOKABLE QVariantList links() const;
    Q_INVOKABLE static void open(const QString &url);
    /// Copies the text as the brain wrote it, not as it is laid out: with indents for lists and a blank line between
    /// paragraphs.
    Q_INVOKABLE void copy(int start, int end) const;
    /// A whole section, which may be a table, as the brain wrote it.
    static QString written(const ChatSection &section);

Q_SIGNALS:
    void written();

private:
    struct Link
    {
        qsizetype start;
        qsizetype end;
        QString url;
        bool isNamed = false; ///< the text has words in place of the address, which must be copied too
    };

    static QList<Link> linksIn(const ChatLine &line);
    void writeAll();
    void apply(const ChatEdit &edit);
    void write(QTextCursor &cursor, const ChatLine &line);

    QPointer<QTextDocument> m_document;
    ChatSection m_section;
    QList<ChatLine> m_shown;
    QList<int> m_lineEnds;
    QList<Link> m_links;
};
