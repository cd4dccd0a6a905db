#pragma once

#include <QRegularExpression>
#include <QString>

/// Writes a paragraph in strict markdown, line by line. What a strict reader would take for emphasis, a link or an escape,
/// though it belongs to what is written, gets a backslash.
class StrictProse
{
public:
    QString strict(const QString &line);

private:
    /// Finds a form from left to right: searched again from each place, a long line would take long.
    class Finder
    {
    public:
        Finder() = default;
        Finder(const QRegularExpression &form, const QString &line) : m_matches(form.globalMatch(line)) {}

        /// The first that ends behind this place, or else the last.
        const QRegularExpressionMatch &at(qsizetype place);

    private:
        QRegularExpressionMatchIterator m_matches;
        QRegularExpressionMatch m_match;
    };

    enum class Mark { None, Opening, Closing };

    struct Sides
    {
        bool opens = false, closes = false;
    };

    void beginLine(const QString &line);
    /// Whether a run of asterisks is emphasis. `COUNT(*)`, `2**10` and `src/*.h` have none.
    Mark markAt(const QString &line, qsizetype start, qsizetype length);
    bool isInWordOfLast(const QString &line, qsizetype start) const;
    static Sides sidesOf(QChar before, QChar after, QChar secondAfter);

    Finder m_pointers;
    // Emphasis with one asterisk, and with more.
    int m_open[2] = {};
    int m_openAbove[2] = {};
    Mark m_last = Mark::None;
    qsizetype m_lastEnd = 0;
    qsizetype m_addressEnd = -1;
};
