#include "Safety/SecretMarks.h"

#include "Platform/Expression.h"
#include "Settings/SecretMarkSettings.h"

#include <QCryptographicHash>
#include <QUuid>

#include <mutex>

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

constexpr qsizetype farthest = 60; ///< characters between a secret and the word before it

static QByteArray storedSalt()
{
    static std::mutex guard;
    const std::scoped_lock lock(guard);
    if (secretMarkSalt().isEmpty())
        secretMarkSalt.set(QUuid::createUuid().toString(QUuid::Id128));
    return secretMarkSalt().toLatin1();
}

static QString markOf(const QString &secret, const QByteArray &salt)
{
    const QByteArray hash = QCryptographicHash::hash(salt + secret.toUtf8(), QCryptographicHash::Sha256);
    return u"[redacted-%1]"_s.arg(QLatin1StringView(hash.toHex().first(6)));
}

QString SecretMarks::of(const QString &secret)
{
    return markOf(secret, storedSalt());
}

QString SecretMarks::wordBefore(qsizetype at, const QString &text)
{
    static const Expression marks(uR"(\[redacted-[0-9a-f]{6}\])");
    static const Expression lastWord(uR"(\w+(?=\W*\z))");
    const qsizetype near = std::min(at, farthest);
    return lastWord->match(text.sliced(at - near, near).remove(marks)).captured();
}

void SecretMarks::learn(const QString &text, const QString &mark, qsizetype length)
{
    constexpr qsizetype most = 500;
    QStringList secrets = learnedSecrets();
    for (qsizetype at = 0; (at = text.indexOf(mark, at)) >= 0; at += mark.size()) {
        const QString word = wordBefore(at, text);
        if (const QString secret = u"%1 %2 %3"_s.arg(word, QString::number(length), mark);
            !word.isEmpty() && !secrets.contains(secret))
            secrets << secret;
    }
    learnedSecrets.set(secrets.last(std::min(secrets.size(), most)));
}

void SecretMarks::put(QString &text, const QRegularExpression &secret, const Blanking &blankOf)
{
    QString shown;
    qsizetype end = 0;
    for (auto matches = secret.globalMatch(text); matches.hasNext();) {
        const auto match = matches.next();
        const qsizetype start = std::max(match.capturedStart(), match.capturedEnd(1));
        shown += text.sliced(end, start - end) + blankOf(text.sliced(start, match.capturedEnd() - start));
        end = match.capturedEnd();
    }
    if (end > 0)
        text = shown + text.sliced(end);
}

QString SecretMarks::withoutLearned(QString text, const Blanking &blankOf)
{
    const QStringList secrets = learnedSecrets();
    const QByteArray salt = secrets.isEmpty() ? QByteArray() : storedSalt();
    for (const QString &known : secrets) {
        const QString word = known.section(u' ', 0, 0), mark = known.section(u' ', 2);
        const qsizetype length = known.section(u' ', 1, 1).toLongLong();
        for (qsizetype at = 0; (at = text.indexOf(word, at)) >= 0;) {
            const bool isWithinWord = at > 0 && text[at - 1].isLetterOrNumber();
            at += word.size();
            if (isWithinWord || (at < text.size() && text[at].isLetterOrNumber()))
                continue;
            for (qsizetype start = at; start <= std::min(at + farthest, text.size() - length); ++start) {
                const QString found = text.sliced(start, length);
                if (markOf(found, salt) != mark)
                    continue;
                text.replace(start, length, blankOf(found));
                break;
            }
        }
    }
    return text;
}
