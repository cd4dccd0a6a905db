#include "Desktop/Workspace/UnseenLoss.h"

#include "Platform/Storage/FileText.h"
#include "Platform/Storage/Files.h"
#include "Safety/SecretText.h"

#include <QSet>

#include <mutex>

using namespace Qt::StringLiterals;

static std::mutex guard;
static QSet<size_t> told; ///< files with the contents that would lose something

QString UnseenLoss::oldText(const QString &place)
{
    constexpr qint64 most = 4 << 20;
    return FileText::decoded(Files::firstBytes(place, most));
}

/// One write is judged several times, and a large file takes a second each time.
QStringList UnseenLoss::of(const QString &place, const QString &content)
{
    static std::pair<size_t, QStringList> latest;
    const QString old = oldText(place);
    const size_t write = qHashMulti(0, old, content);
    {
        const std::scoped_lock lock(guard);
        if (write == latest.first)
            return latest.second;
    }
    const QStringList lost = SecretText::lost(content, old);
    const std::scoped_lock lock(guard);
    latest = {write, lost};
    return lost;
}

QString UnseenLoss::warning(const QString &place, const QString &content)
{
    const QStringList lost = of(place, content);
    const size_t write = qHashMulti(0, place, content);
    const std::scoped_lock lock(guard);
    if (lost.isEmpty() || told.contains(write))
        return {};
    told << write;
    return u"nothing was written yet, as this would lose keys or passwords\n%1\n"
           "To keep one, copy its “[redacted-…]” exactly. You can't move one to another file: the user has to do that "
           "first. If he wants it replaced or gone, make the same call once more"_s.arg(lost.join(u'\n'));
}
