#include "Voice/Brains/RefusedKeys.h"

#include "Platform/Platform.h"
#include "Settings/BrillhavenSettings.h"
#include "Voice/Brains/BrainService.h"

#include <QCryptographicHash>

using namespace Qt::StringLiterals;

constexpr QStringView digestsKey = u"brillhaven.refusedKeys";
constexpr qsizetype mostKept = 20; // a sign-in gets a new token every few days

static QString digest(const BrainConfig &brain)
{
    const QByteArray text = QString(brain.baseURL + u'\n' + brain.bearer).toUtf8();
    return QString::fromLatin1(QCryptographicHash::hash(text, QCryptographicHash::Sha256).toHex());
}

static QStringList digests()
{
    return BrillhavenSettings::liveStore().texts(digestsKey).value_or(QStringList());
}

RefusedKeys &RefusedKeys::shared()
{
    return Platform::current().shared<RefusedKeys>();
}

void RefusedKeys::note(const BrainConfig &brain, int status)
{
    const bool isRefused = BrainService::of(brain).refusesKeyBy(status);
    const bool isTaken = status >= 200 && status < 300;
    if ((!isRefused && !isTaken) || isRefused == contains(brain))
        return;
    QStringList known = digests();
    known.removeOne(digest(brain));
    if (isRefused)
        known << digest(brain);
    BrillhavenSettings::persist(known.last(std::min(known.size(), mostKept)), digestsKey);
    Q_EMIT changed();
}

bool RefusedKeys::contains(const BrainConfig &brain) const
{
    return digests().contains(digest(brain));
}

#include "moc_RefusedKeys.cpp"
