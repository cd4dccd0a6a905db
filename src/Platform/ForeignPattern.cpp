/*
 * Wraps an ICU expression so that a function of the caller can end its search. The constructor
 * compiles the pattern and hooks the function in; `findIn` then runs one search per call, during
 * which ICU asks the function.
 */
#include "Platform/ForeignPattern.h"

#include <unicode/uregex.h>

static const UChar *unitsOf(const QString &text)
{
    return reinterpret_cast<const UChar *>(text.utf16());
}

static UBool ask(const void *mayGoOn)
{
    return UBool((*static_cast<const std::function<bool()> *>(mayGoOn))());
}

ForeignPattern::ForeignPattern(const QString &pattern, Qt::CaseSensitivity letterCase, std::function<bool()> mayGoOn)
    : m_mayGoOn(std::move(mayGoOn)), m_expression(nullptr, uregex_close)
{
    // ICU's functions do nothing once `status` holds a failure, so a single check at the end
    // covers all three calls.
    UErrorCode status = U_ZERO_ERROR;
    m_expression.reset(uregex_open(unitsOf(pattern), int32_t(pattern.size()),
                                   letterCase == Qt::CaseInsensitive ? UREGEX_CASE_INSENSITIVE : 0, nullptr, &status));
    // ICU keeps the address of `m_mayGoOn`, so this object must not be copied or moved.
    uregex_setMatchCallback(
        m_expression.get(), [](const void *context, int32_t) { return ask(context); }, &m_mayGoOn, &status);
    // Running over a long line counts as a single step, so the beginnings that were tried are counted too.
    uregex_setFindProgressCallback(
        m_expression.get(),
        [](const void *context, int64_t index) { return index % 64 != 63 ? UBool(true) : ask(context); }, &m_mayGoOn,
        &status);
    if (U_FAILURE(status))
        m_expression.reset();
}

ForeignPattern::Found ForeignPattern::findIn(const QString &text)
{
    UErrorCode status = U_ZERO_ERROR;
    // ICU reads the text in place, without a copy. Setting it also resets the expression, so each
    // search starts at the beginning.
    uregex_setText(m_expression.get(), unitsOf(text), int32_t(text.size()), &status);
    const bool isFound = uregex_findNext(m_expression.get(), &status);
    // The status is checked first: a search that was ended also returns false, which would read as
    // `No`.
    return U_FAILURE(status) ? Found::Unknown : isFound ? Found::Yes : Found::No;
}
