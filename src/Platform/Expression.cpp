#include "Platform/Expression.h"

#include <memory>

using namespace Qt::StringLiterals;

QRegularExpression Expression::compile(const QString &pattern)
{
    // Without "(*ANY)" only a line feed ends a line, and "$" fails in text from the web, mail or Windows.
    return QRegularExpression("(*ANY)"_L1 + pattern, QRegularExpression::UseUnicodePropertiesOption);
}

Expression::operator const QRegularExpression &() const
{
    const QRegularExpression *compiled = m_compiled.load(std::memory_order_acquire);
    if (!compiled) {
        auto mine = std::make_unique<const QRegularExpression>(compile(QString::fromUtf16(m_pattern)));
        if (m_compiled.compare_exchange_strong(compiled, mine.get(), std::memory_order_acq_rel))
            compiled = mine.release();
    }
    return *compiled;
}
