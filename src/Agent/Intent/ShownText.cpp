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
    QStringList own; ///< to move them, or to undo that they were deleted, pastes nothing of others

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
    Pasted &pasted = Pasted::shared();
    const std::scoped_lock lock(pasted.lock);
    bool isAllOwn = true;
    for (QString &text : pasted.latest) {
        const qsizetype place = before.indexOf(text);
        isAllOwn &= place < 0;
        if (place < 0 || after.contains(text))
            continue;
        const QString changed = after.mid(place, std::max<qsizetype>(0, text.size() + after.size() - before.size()));
        text = isText(changed) ? changed : QString();
    }
    pasted.latest.removeAll(QString());

    const qsizetype start = std::ranges::mismatch(before, after).in2 - after.begin();
    const QStringView old = QStringView(before).sliced(start), now = QStringView(after).sliced(start);
    const auto same = std::mismatch(old.rbegin(), old.rend(), now.rbegin(), now.rend()).second - now.rbegin();
    if (isAllOwn && isText(old.chopped(same).toString()))
        keep(before, pasted.own);
    const QString added = now.chopped(same).trimmed().toString();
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
