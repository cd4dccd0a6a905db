#include "Language/Phrase.h"

#include "Language/PhraseWords.h"
#include "Platform/Expression.h"

#include <QSet>

#include <memory>

using namespace Qt::StringLiterals;

namespace {

#define LETTER R"([\p{L}\p{M}\p{N}_])"
/// What stands before a word: blanks, a comma or a colon, or nothing behind a sign as in "(todo".
constexpr auto gap = R"((?:[\s,:]+|(?<!)" LETTER "))"_L1;
constexpr auto wordEnd = "(?!" LETTER ")"_L1;
#undef LETTER

enum class Slots { Readable, Nameless };

/// Turns a form into a pattern, from left to right.
class PhraseCompiler
{
public:
    PhraseCompiler(QStringView form, Slots slots) : m_form(form), m_slotsAre(slots) {}

    QString alternatives(QChar end)
    {
        QString pattern = sequence(end);
        while (m_at < m_form.size() && m_form[m_at] == u'|') {
            ++m_at;
            pattern += u'|' + sequence(end);
        }
        ++m_at; // the end
        return pattern;
    }

private:
    bool isAt(QChar sign) const { return m_at < m_form.size() && m_form[m_at] == sign; }

    QString sequence(QChar end)
    {
        QString pattern;
        // A whole form begins a word. Brackets and lists follow what is before them.
        bool isFirst = end.isNull() && m_slotsAre == Slots::Readable;
        while (m_at < m_form.size() && m_form[m_at] != end && m_form[m_at] != u'|') {
            bool isApart = isFirst;
            for (; m_at < m_form.size() && m_form[m_at].isSpace(); ++m_at)
                isApart = true;
            if (m_at < m_form.size() && m_form[m_at] != end && m_form[m_at] != u'|')
                pattern += item(isApart ? QString(gap) : QString());
            isFirst = false;
        }
        return pattern;
    }

    QString item(const QString &before)
    {
        const QChar sign = m_form[m_at++];
        if (sign == u'[')
            return "(?:"_L1 + before + "(?:"_L1 + alternatives(u']') + "))?"_L1;
        if (sign == u'(') {
            const QString one = before + "(?:"_L1 + alternatives(u')') + u')';
            if (!isAt(u'*'))
                return one;
            ++m_at;
            return "(?>"_L1 + one + wordEnd + ")*+"_L1; // atomic: to try every other way would take too long
        }
        if ((sign == u'!' || sign == u'?') && isAt(u'(')) {
            ++m_at;
            return (sign == u'!' ? "(?!"_L1 : "(?="_L1) + before + "(?:"_L1 + alternatives(u')') + u')' + wordEnd
                + u')';
        }
        if (sign == u'{')
            return before + slot();
        if (sign == u'…')
            return "(?:"_L1 + before + R"(\S.*?)??)"_L1;
        if (sign == u'-')
            return u"[- ]?"_s;
        if (sign == u'\'')
            return u"['’]"_s;
        const QChar literal = sign == u'\\' && m_at < m_form.size() ? m_form[m_at++] : sign;
        return before + QRegularExpression::escape(QString(literal));
    }

    QString slot()
    {
        const qsizetype end = m_form.indexOf(u'}', m_at);
        const QString name = m_form.sliced(m_at, end - m_at).toString();
        m_at = end + 1;
        const QString called = name.section(u':', 0, 0);
        QString words = PhraseWords::pattern(called);
        if (words.isEmpty()) {
            const int most = name.section(u':', 1).toInt();
            words = most ? uR"(\S+(?:\s+\S+){0,%1}?)"_s.arg(most - 1) : uR"(\S.*?)"_s;
        }
        if (m_slotsAre == Slots::Nameless || m_slots.contains(called))
            return "(?:"_L1 + words + u')'; // only the first can be read
        m_slots << called;
        return u"(?<%1>%2)"_s.arg(QString(called).remove(u'-'), words);
    }

    const QStringView m_form;
    const Slots m_slotsAre;
    qsizetype m_at = 0;
    QSet<QString> m_slots;
};

} // namespace

QString Phrase::pattern(QStringView form)
{
    return PhraseCompiler(form, Slots::Readable).alternatives(QChar());
}

QString Phrase::partPattern(QStringView form)
{
    return PhraseCompiler(form, Slots::Nameless).alternatives(QChar());
}

const QRegularExpression &Phrase::compiled(Kept &kept, QLatin1StringView before, QLatin1StringView after) const
{
    const QRegularExpression *compiled = kept.load(std::memory_order_acquire);
    if (!compiled) {
        auto mine = std::make_unique<const QRegularExpression>(
            Expression::compile(before + pattern(QString::fromUtf16(m_form)) + after));
        if (kept.compare_exchange_strong(compiled, mine.get(), std::memory_order_acq_rel))
            compiled = mine.release();
    }
    return *compiled;
}

Phrase::Match Phrase::whole(const QString &text) const
{
    return Match(compiled(m_whole, R"((?is)^\s*(?:)"_L1, R"()[\s.,;:!?\x{2026}]*$)"_L1).match(text));
}

static QRegularExpressionMatch matchFrom(const QRegularExpression &expression, const QString &text, qsizetype from,
                                         QRegularExpression::MatchOptions options)
{
    return expression.match(text, from, QRegularExpression::NormalMatch, options);
}

Phrase::Match Phrase::in(const QString &text, qsizetype from) const
{
    return Match(matchFrom(part(), text, from, QRegularExpression::NoMatchOption));
}

Phrase::Match Phrase::atStart(const QString &text) const
{
    return Match(matchFrom(part(), text, 0, QRegularExpression::AnchorAtOffsetMatchOption));
}

const QRegularExpression &Phrase::part() const
{
    return compiled(m_part, "(?i)(?:"_L1, R"()(?![\p{L}\p{M}\p{N}_]))"_L1);
}

template<typename Test>
static Phrase::Match firstOf(std::span<const Phrase> table, Test test)
{
    for (const Phrase &phrase : table) {
        if (const Phrase::Match match = test(phrase))
            return match;
    }
    return {};
}

Phrase::Match Phrase::whole(std::span<const Phrase> table, const QString &text)
{
    return firstOf(table, [&text](const Phrase &phrase) { return phrase.whole(text); });
}

Phrase::Match Phrase::atStart(std::span<const Phrase> table, const QString &text)
{
    return firstOf(table, [&text](const Phrase &phrase) { return phrase.atStart(text); });
}

Phrase::Match Phrase::in(std::span<const Phrase> table, const QString &text)
{
    return firstOf(table, [&text](const Phrase &phrase) { return phrase.in(text); });
}

QString Phrase::Match::words(QLatin1StringView slot) const
{
    const int group = int(m_match.regularExpression().namedCaptureGroups().indexOf(slot));
    return group > 0 ? m_match.captured(group) : QString();
}

qsizetype Phrase::Match::start(QLatin1StringView slot) const
{
    const int group = int(m_match.regularExpression().namedCaptureGroups().indexOf(slot));
    return group > 0 ? m_match.capturedStart(group) : -1;
}
