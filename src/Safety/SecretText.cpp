#include "Safety/SecretText.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"

#include <QCryptographicHash>
#include <QUuid>

#include <algorithm>
#include <functional>

using namespace Qt::StringLiterals;
using SecretText::blank;

/// The short beginnings count within no word, as "task-force", but right behind "\n" in a quoted text.
static const struct
{
    Expression form;
    bool mayBeName = false; ///< as of a branch: "sk-2026-05-12-login-page"
} keys[] = {
    // A private key, whose end or beginning may lie beyond what was read.
    {Expression(uR"((?s)-----BEGIN [A-Z0-9 ]*PRIVATE KEY(?: BLOCK)?-----)"
                uR"((?:.*?-----END [A-Z0-9 ]*PRIVATE KEY(?: BLOCK)?-----|[A-Za-z0-9+/=\\\s]{16,}))")},
    // Its lines without the beginning.
    {Expression(
        uR"((?m)(?:^\h*+[A-Za-z0-9+/=]++\v++)++(?:\h*+-----END [A-Z0-9 ]*PRIVATE KEY(?: BLOCK)?-----|(*SKIP)(*F)))")},
    {Expression(uR"((?<!(?<!\\)\w)sk-ant-[A-Za-z0-9_\-]{8,})")}, // Anthropic
    {Expression(uR"((?<!(?<!\\)\w)sk_(?:live|test)_[A-Za-z0-9]{8,})")}, // Stripe
    {Expression(uR"((?<!(?<!\\)\w)rk_(?:live|test)_[A-Za-z0-9]{8,})")},
    {Expression(uR"((?<!(?<!\\)\w)sk-[A-Za-z0-9_\-]{16,})"), true}, // OpenAI
    {Expression(uR"(github_pat_[A-Za-z0-9_]{8,})"), true}, // GitHub
    {Expression(uR"((?<!(?<!\\)\w)gh[pousr]_[A-Za-z0-9]{8,})")},
    {Expression(uR"(nvapi-[A-Za-z0-9_\-]{8,})"), true}, // NVIDIA
    {Expression(uR"((?<!(?<!\\)\w)xai-[A-Za-z0-9]{8,})"), true}, // xAI
    {Expression(uR"(AKIA[A-Z0-9]{16})")}, // Amazon
    {Expression(uR"(AIza[A-Za-z0-9_\-]{20,})")}, // Google
    {Expression(uR"(xox[abpr]-[A-Za-z0-9\-]{8,})")}, // Slack
    {Expression(uR"((?<!\d)\d{8,10}:[A-Za-z0-9_\-]{30,}\b)"), true}, // a Telegram bot
    {Expression(uR"(eyJ[A-Za-z0-9_\-]{8,}\.[A-Za-z0-9_\-]{8,}\.[A-Za-z0-9_\-]{8,})")}, // any service: a JSON Web Token
};

/// Made of words, numbers and short commits. A key is one long mixture.
static bool isName(const QString &found)
{
    static const Expression name(
        uR"(\A(?:(?:[A-Z]?[a-z]{0,16}\d{0,8}|[A-Z]{2,10}\d{0,8}|[a-z0-9]{1,10})(?:[-_.:]+|\z))++\z)");
    return found.contains(name);
}

using Substitute = std::function<QString(const QString &found)>;

static QString replaced(const QString &text, const QRegularExpression &sought, const Substitute &substitute)
{
    QString whole;
    qsizetype end = 0;
    for (const QRegularExpressionMatch &found : sought.globalMatch(text)) {
        whole += text.sliced(end, found.capturedStart() - end) + substitute(found.captured());
        end = found.capturedEnd();
    }
    return whole + text.sliced(end);
}

static QString withoutKeys(QString text, const Substitute &blankOf)
{
    // Half a surrogate pair would make every expression fail, and the keys beside it pass.
    if (!text.isValidUtf16())
        text = QString::fromUtf8(text.toUtf8());
    for (const auto &[form, mayBeName] : keys) {
        text = replaced(text, form,
                        [&](const QString &found) { return mayBeName && isName(found) ? found : blankOf(found); });
    }
    return text;
}

/// "[redacted-3f2a9c]". Without the salt, nobody can find the key by trying.
static QString markOf(const QString &key)
{
    static const QByteArray salt = QUuid::createUuid().toByteArray();
    const QByteArray hash = QCryptographicHash::hash(salt + key.toUtf8(), QCryptographicHash::Sha256);
    return u"[redacted-%1]"_s.arg(QLatin1StringView(hash.toHex().first(6)));
}

QString SecretText::redacted(QString text)
{
    return withoutKeys(std::move(text), [](const QString &) { return blank.toString(); });
}

QString SecretText::redactedBeginning(const QString &text, qsizetype characters)
{
    constexpr qsizetype longestKey = 8000; // one that is cut would no longer be known
    return Text::first(redacted(text.first(std::min(text.size(), characters + longestKey))), characters);
}

QString SecretText::marked(QString text)
{
    return withoutKeys(std::move(text), markOf);
}

QString SecretText::firstMark(const QString &text)
{
    static const Expression mark(uR"(\[redacted-[0-9a-f]{6}\])");
    return mark->match(text).captured();
}

/// Also one that was copied wrongly. "[REDACTED]" is the user's own.
static const Expression anyBlank(uR"(\[(?:redacted|(?i:redacted-[^\[\]\v]{0,20}))\])");

SecretText::Blanks SecretText::blanksOf(const QString &text)
{
    Blanks blanks;
    for (const QRegularExpressionMatch &own : anyBlank->globalMatch(text))
        blanks.insert(own.captured(), own.captured());
    withoutKeys(text, [&blanks](const QString &key) {
        blanks.insert(markOf(key), key);
        return QString();
    });
    return blanks;
}

std::optional<QString> SecretText::restored(const QString &text, const Blanks &known)
{
    bool areKnown = true;
    const QString whole = replaced(text, anyBlank, [&](const QString &found) {
        areKnown = areKnown && known.contains(found);
        return known.value(found);
    });
    return areKnown ? std::optional(whole) : std::nullopt;
}
