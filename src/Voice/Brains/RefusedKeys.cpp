#include "Voice/Brains/RefusedKeys.h"

#include "Platform/Platform.h"
#include "Voice/Brains/BrainService.h"

#include <QCryptographicHash>

static QByteArray digest(const BrainConfig &brain)
{
    return QCryptographicHash::hash(QString(brain.baseURL + u'\n' + brain.bearer).toUtf8(), QCryptographicHash::Sha256);
}

RefusedKeys &RefusedKeys::shared()
{
    return Platform::current().shared<RefusedKeys>();
}

void RefusedKeys::note(const BrainConfig &brain, int status)
{
    const qsizetype before = m_digests.size();
    if (BrainService::of(brain).refusesKeyBy(status))
        m_digests.insert(digest(brain));
    else if (status >= 200 && status < 300)
        m_digests.remove(digest(brain));
    if (m_digests.size() != before)
        Q_EMIT changed();
}

bool RefusedKeys::contains(const BrainConfig &brain) const
{
    return m_digests.contains(digest(brain));
}

#include "moc_RefusedKeys.cpp"
