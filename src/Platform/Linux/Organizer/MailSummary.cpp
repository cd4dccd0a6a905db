/*
 * Turns the text of a Mork log into a list of mails in one pass from front to back. Each sign that
 * opens or closes something is handed to the method that reads on from there. Dictionaries first
 * give numbers to columns and texts, then rows use these numbers, and a later change to a row
 * overwrites what was noted before. When the text ends, the rows that still describe a mail become
 * entries. Until then everything is a view into the text, so the text has to outlive the reader.
 */
#include "Platform/Linux/Organizer/MailSummary.h"

#include <QHash>
#include <QMap>

#include <algorithm>

namespace {

/// The file is a log in the format Mork: `<(8C=81)>` gives a text a number, `[3B:^80(^88^8C)(^9D=106)]` sets two
/// columns of the row 3B, a minus before its number empties the row first, and `{1:^80 … }` has the rows of a table.
class Reader
{
public:
    explicit Reader(const QByteArray &text) : m_at(text.begin()), m_end(text.end()) {}

    QList<MailSummary::Entry> entries()
    {
        // Signs that `readNext` doesn't know, such as blanks and line ends, are passed over here.
        while (m_at < m_end)
            readNext(*m_at++);
        QList<MailSummary::Entry> entries;
        // The map is sorted by row number, and the entries keep that order.
        for (const auto &[number, row] : std::as_const(m_rows).asKeyValueRange()) {
            // A row that was emptied and not filled again has no id, so deleted mail drops out
            // here. The flags are hexadecimal: "106" gives 262.
            if (number < firstOfCopies && !row.id.isEmpty())
                entries << MailSummary::Entry{row.flags.toUInt(nullptr, 16), plain(row.place), plain(row.id)};
        }
        return entries;
    }

private:
    static constexpr uint firstOfCopies = 0xFFFFFF80; ///< rows from here on hold deleted mail for Thunderbird's "Undo"

    struct Row
    {
        QByteArrayView flags, place, id;
    };

    // A backslash before a line end marks a broken line, so both go first; the other way round the
    // line end would stay in the value. What is left of the backslashes stood before escaped
    // signs: `a\)b` becomes `a)b`.
    static QByteArray plain(QByteArrayView value) { return value.toByteArray().replace("\\\n", "").replace("\\", ""); }

    void readNext(char sign)
    {
        switch (sign) {
        case '/': skipPast('\n'); break; // a comment
        case '@': skipPast('@'); break; // the bounds of a group of changes
        case '<':
            // A second `<` inside a dictionary opens a note about it, as in `<<(a=c)>(80=…)>`. It
            // is skipped with its own `>`, which would otherwise end the dictionary. With `a=c`
            // the dictionary names columns, without it texts.
            if (std::exchange(m_isInDictionary, true))
                m_namesColumns = skipPast('>').contains("a=c");
            else
                m_namesColumns = false;
            break;
        case '>': m_isInDictionary = false; break;
        case '{':
            // The same trick for tables: the inner braces are skipped whole, so that their `}`
            // doesn't end the table.
            if (std::exchange(m_isInTable, true))
                skipPast('}'); // the table's kind
            else
                m_tableScope = readId().scope;
            break;
        case '}': m_isInTable = false; break;
        case '[': beginRow(); break;
        case '(': m_isInDictionary ? define() : setColumn(); break;
        }
    }

    // Returns what lies before the sign and stops behind it, or at the end of the text if the sign
    // is missing.
    QByteArrayView skipPast(char sign)
    {
        const char *begin = m_at;
        m_at = std::find(m_at, m_end, sign);
        const QByteArrayView skipped(begin, m_at);
        m_at += m_at < m_end;
        return skipped;
    }

    // Hexadecimal; without a digit it is 0.
    uint readNumber()
    {
        const char *begin = m_at;
        m_at = std::find_if_not(m_at, m_end, [](char each) { return std::isxdigit(uchar(each)); });
        return QByteArrayView(begin, m_at).toUInt(nullptr, 16);
    }

    /// Skips blanks first, since a long line may be broken before any sign.
    bool take(char sign)
    {
        m_at = std::find_if_not(m_at, m_end, [](char each) { return std::isspace(uchar(each)); });
        const bool isNext = m_at < m_end && *m_at == sign;
        m_at += isNext;
        return isNext;
    }

    // Reads up to the closing bracket. A backslash takes the next sign along, so `\)` doesn't end
    // the value. The backslashes stay in until `plain` removes them.
    QByteArrayView readValue()
    {
        const char *begin = m_at;
        while (m_at < m_end && *m_at != ')')
            m_at += *m_at == '\\' && m_at + 1 < m_end ? 2 : 1;
        const QByteArrayView value(begin, m_at);
        take(')');
        return value;
    }

    struct Id
    {
        bool isEmptied;
        uint number;
        uint scope; ///< 0 for a scope that is written as a name, not as a number
    };

    // `3B:^80` gives the number 0x3B and the scope 0x80, while a bare `3B` takes the scope of the
    // table. Of a scope written as a name, the letters are left for `readNext` to pass over.
    Id readId()
    {
        const bool isEmptied = take('-');
        const uint number = readNumber();
        if (!take(':'))
            return {isEmptied, number, m_tableScope};
        return {isEmptied, number, take('^') ? readNumber() : 0};
    }

    // The numbers of columns are found by name, since the file itself assigns them. Texts and
    // columns are kept apart, as the same number may stand for one of each.
    void define()
    {
        const uint number = readNumber();
        take('=');
        const QByteArrayView value = readValue();
        if (!m_namesColumns)
            m_texts[number] = value;
        else if (value == "ns:msg:db:row:scope:msgs:all")
            m_mailScope = number;
        else if (value == "flags")
            m_columns[number] = &Row::flags;
        else if (value == "storeToken")
            m_columns[number] = &Row::place;
        else if (value == "message-id")
            m_columns[number] = &Row::id;
    }

    // A known number continues its row, so a change sets some columns and leaves the others. In
    // rows of another scope `m_row` is null, and their cells are read but dropped.
    void beginRow()
    {
        const Id id = readId();
        m_row = id.scope == m_mailScope ? &m_rows[id.number] : nullptr;
        if (m_row && id.isEmptied)
            *m_row = {};
    }

    // `(^88^8C)` sets column 88 to the text with the number 8C, `(^9D=106)` sets column 9D to
    // "106" itself. The value is read even if nobody wants it, to get past its bracket.
    void setColumn()
    {
        take('^');
        const auto column = m_columns.value(readNumber());
        const bool isNumbered = take('^');
        if (!isNumbered)
            take('=');
        const QByteArrayView value = readValue();
        if (m_row && column)
            m_row->*column = isNumbered ? m_texts.value(value.toUInt(nullptr, 16)) : value;
    }

    const char *m_at;
    const char *const m_end;
    bool m_isInDictionary = false, m_namesColumns = false, m_isInTable = false;
    uint m_tableScope = 0, m_mailScope = 0;
    QHash<uint, QByteArrayView Row::*> m_columns;
    QHash<uint, QByteArrayView> m_texts;
    QMap<uint, Row> m_rows;
    // Points into `m_rows`, whose elements stay in place when more are added.
    Row *m_row = nullptr;
};

} // namespace

QList<MailSummary::Entry> MailSummary::parse(const QByteArray &text)
{
    return Reader(text).entries();
}
