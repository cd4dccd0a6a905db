#include "Voice/Brains/RecentAnswers.h"

#include "Platform/Platform.h"
#include "Voice/Brains/BrainConfig.h"

#include <QCryptographicHash>

namespace {

constexpr std::chrono::hours recently(1);

struct Answers
{
    QHash<QByteArray, Clock::Duration> timeByDigest;
};

auto &answers()
{
    return Platform::current().shared<Answers>().timeByDigest;
}

QByteArray digest(const BrainConfig &brain)
{
    return QCryptographicHash::hash(QString(brain.bearer + u'\n' + brain.model).toUtf8(), QCryptographicHash::Sha256);
}

} // namespace

void RecentAnswers::note(const BrainConfig &brain)
{
    answers().insert(digest(brain), Platform::current().clock->elapsed());
}

void RecentAnswers::forget(const BrainConfig &brain)
{
    answers().remove(digest(brain));
}

bool RecentAnswers::has(const BrainConfig &brain)
{
    const auto time = answers().constFind(digest(brain));
    return time != answers().cend() && Platform::current().clock->elapsed() - *time < recently;
}
