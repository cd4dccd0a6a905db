#include "Voice/Brains/RefusedKeys.h"

#include "Platform/Platform.h"
#include "Voice/Brains/BrainConfig.h"

#include <QCryptographicHash>
#include <QSet>

namespace {

struct Memory
{
    QSet<QByteArray> digests;
};

QSet<QByteArray> &digests()
{
    return Platform::current().shared<Memory>().digests;
}

QByteArray digest(const BrainConfig &brain)
{
    return QCryptographicHash::hash(QString(brain.baseURL + u'\n' + brain.bearer).toUtf8(), QCryptographicHash::Sha256);
}

} // namespace

void RefusedKeys::note(const BrainConfig &brain, int status)
{
    if (status == 401)
        digests().insert(digest(brain));
    else if (status >= 200 && status < 300)
        digests().remove(digest(brain));
}

bool RefusedKeys::contains(const BrainConfig &brain)
{
    return !brain.bearer.isEmpty() && digests().contains(digest(brain));
}
