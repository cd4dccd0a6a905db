#include "Desktop/Workspace/UnseenLoss.h"

#include "Safety/SecretText.h"

#include <QHash>

#include <algorithm>
#include <mutex>

using namespace Qt::StringLiterals;

static std::mutex guard;
static QHash<QString, QStringList> told; ///< of each file, what would be lost

QString UnseenLoss::warning(const QString &place, const QString &content, const QString &old)
{
    const QStringList lost = SecretText::lost(content, old);
    const std::scoped_lock lock(guard);
    const QStringList known = told.value(place);
    if (std::ranges::all_of(lost, [&known](const QString &secret) { return known.contains(secret); }))
        return {};
    told[place] = lost;
    return u"nothing was written yet, as this would lose keys or passwords\n%1\n"
           "To keep one, copy its “[redacted-…]” exactly. If the user wants it replaced or gone, make the same call once more"_s
        .arg(lost.join(u'\n'));
}

void UnseenLoss::forget(const QString &place)
{
    const std::scoped_lock lock(guard);
    told.remove(place);
}
