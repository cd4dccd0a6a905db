#include "Agent/Intent/ShownText.h"

#include "Platform/Platform.h"

#include <algorithm>
#include <mutex>

using namespace Qt::StringLiterals;

namespace {

struct Pasted
{
    std::mutex lock;
    QStringList latest;
    QStringList own; ///< to move or repeat them, or to undo that they were deleted, pastes nothing of others
    QString message; ///< as he wrote it last

    static Pasted &shared() { return Platform::current().shared<Pasted>(); }
};

} // namespace

/// A name, an address or a few values belong to the sentence around them.
static bool isText(const QString &pasted)
{
    constexpr qsizetype mostWordsOfAValue = 5;
    return pasted.simplified().count(u' ') >= mostWordsOfAValue;
}

static void keep(const QString &text, QStringList &texts)
{
    constexpr qsizetype mostKept = 20;
    if (isText(text))
        texts.prepend(text);
    texts.resize(std::min(texts.size(), mostKept));
}

void ShownText::noteOwnWords(const QString &words)
{
    Pasted &pasted = Pasted::shared();
    const std::scoped_lock lock(pasted.lock);
    keep(words, pasted.own);
}

void ShownText::noteEdit(const QString &before, const QString &after)
{
    const qsizetype start = std::ranges::mismatch(before, after).in2 - after.begin();
    const QStringView old = QStringView(before).sliced(start), now = QStringView(after).sliced(start);
    const auto same = std::mismatch(old.rbegin(), old.rend(), now.rbegin(), now.rend()).second - now.rbegin();
    const QString added = now.chopped(same).trimmed().toString();
    const bool isTyped = !isText(added);

    Pasted &pasted = Pasted::shared();
    const std::scoped_lock lock(pasted.lock);
    const auto isOwn = [&pasted](const QString &message) {
        return std::ranges::none_of(pasted.latest, [&message](const QString &text) { return message.contains(text); });
    };
    if (before != pasted.message && isOwn(pasted.message)) // that one was sent, and may be copied from the chat
        keep(pasted.message, pasted.own);
    if (isText(old.chopped(same).toString()) && isOwn(before))
        keep(before, pasted.own);
    pasted.message = after;

    for (QString &text : pasted.latest) {
        const qsizetype place = before.indexOf(text);
        const bool isThere = after.contains(text);
        if (place < 0 && isThere && isTyped) { // what he once pasted he now writes himself
            text.clear();
        } else if (place >= 0 && !isThere) {
            const QString changed =
                after.mid(place, std::max<qsizetype>(0, text.size() + after.size() - before.size()));
            text = isText(changed) ? changed : QString();
        }
    }
    pasted.latest.removeAll(QString());
    if (std::ranges::none_of(pasted.own, [&added](const QString &own) { return own.contains(added); }))
        keep(added, pasted.latest);
}

QString ShownText::leftOutOf(const QString &said)
{
    Pasted &pasted = Pasted::shared();
    const std::scoped_lock lock(pasted.lock);
    QString own = said;
    for (const QString &text : std::as_const(pasted.latest))
        own.remove(text);
    return own == said ? said : own.trimmed();
}
