#include "Companion/Avatars/AvatarSlotPhase.h"

#include "Platform/Json.h"
#include "Settings/Avatars/AvatarModelCatalog.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto restartWindow = 30s;
constexpr int mostAttempts = 2;

AvatarSlotPhase AvatarSlotPhase::finished(Clock::Duration at) const
{
    return {Kind::Ready, kind == Kind::GaveUp ? mostAttempts : attempt, at};
}

std::pair<AvatarSlotPhase, AvatarReloadDecision> AvatarSlotPhase::failed(Clock::Duration at,
                                                                         const QString &intern) const
{
    using enum AvatarReloadDecision;
    if (kind == Kind::GaveUp)
        return {*this, GiveUp};
    // The page had worked for a while, so the count begins anew. The new phase has no `lastFinish`: with it, each further
    // failure would begin the count anew too, and a page that never loads again would be restarted for ever.
    if (lastFinish && at - *lastFinish > restartWindow)
        return {{Kind::Loading, 1}, Reload};
    const int next = std::min(attempt + 1, mostAttempts);
    // The user's own model may be what fails, so a built-in one takes its place. That holds after the last attempt too: he
    // may have imported another one since.
    if (next == mostAttempts && AvatarModelCatalog::isImported(intern))
        return {{Kind::Loading, next, lastFinish}, Fallback};
    if (attempt == mostAttempts)
        return {{Kind::GaveUp}, GiveUp};
    return {{Kind::Loading, next, lastFinish}, Reload};
}

std::optional<QString> AvatarReloadPolicy::intern(const QString &stateJSON)
{
    const QJsonValue model = Json::parse(stateJSON.toUtf8())["intern"_L1];
    return model.isString() ? std::optional(model.toString()) : std::nullopt;
}

std::optional<QString> AvatarReloadPolicy::replacingIntern(const QString &stateJSON, const QString &model)
{
    const QJsonValue parsed = Json::parse(stateJSON.toUtf8());
    if (!parsed.isObject())
        return std::nullopt;
    QJsonObject state = parsed.toObject();
    state["intern"_L1] = model;
    return QString::fromUtf8(Json::text(state, QJsonDocument::Compact));
}
