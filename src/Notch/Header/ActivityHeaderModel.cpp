/*
 * Answers the header's questions from the app's stores at each call and keeps no copy of the
 * values. The constructor joins the stores' signals into `changed`, on which QML reads the
 * properties again. A getter that draws on a further store needs that store's signal connected
 * there too, or its binding goes stale.
 */
#include "Notch/Header/ActivityHeaderModel.h"

#include "App/Onboarding/OnboardingCoordinator.h"
#include "Errands/Schedule/SpokenScheduleStore.h"
#include "Notch/AppForQml.h"
#include "Tools/BrainTool.h"
#include "Voice/Talk/BackgroundTalkWork.h"

#include <algorithm>

using namespace Qt::StringLiterals;

// `AppForQml::state` is dereferenced here, so it must be set before QML creates this singleton.
ActivityHeaderModel::ActivityHeaderModel() : m_app(*AppForQml::state)
{
    for (const auto signal : {&SessionsState::visibleAgentSessionsChanged, &SessionsState::sessionGroupingModeChanged})
        connect(m_app.sessions(), signal, this, &ActivityHeaderModel::changed);
    connect(m_app.brain(), &BrainState::llmModelSlugChanged, this, &ActivityHeaderModel::changed);
    connect(m_app.chat(), &ChatState::lastToolsUsedChanged, this, &ActivityHeaderModel::changed);
    connect(&SpokenScheduleStore::shared(), &SpokenScheduleStore::itemsChanged, this, &ActivityHeaderModel::changed);
    connect(&BackgroundTalkWork::shared(), &BackgroundTalkWork::jobsChanged, this, &ActivityHeaderModel::changed);
    connect(&OnboardingCoordinator::shared(), &OnboardingCoordinator::drillsChanged, this,
            &ActivityHeaderModel::changed);
}

bool ActivityHeaderModel::hasLiveSession() const
{
    return std::ranges::any_of(m_app.sessions()->visibleAgentSessions(), &AgentSession::isBusy);
}

// A mode other than `status` and `cli`, an empty one included, reads as ALL.
QString ActivityHeaderModel::groupingLabel() const
{
    const QString &mode = m_app.sessions()->sessionGroupingMode();
    if (mode == "status"_L1)
        return u"STA"_s;
    return mode == "cli"_L1 ? u"CLI"_s : u"ALL"_s;
}

QString ActivityHeaderModel::modelSlug() const
{
    return m_app.brain()->modelLabel();
}

QStringList ActivityHeaderModel::toolsUsed() const
{
    return BrainTools::phrases(m_app.chat()->lastToolsUsed());
}

// Adds scheduled items and active background jobs: two items and one active job give 3.
int ActivityHeaderModel::brainCount()
{
    return int(SpokenScheduleStore::shared().items().size() + BackgroundTalkWork::shared().active().size());
}

bool ActivityHeaderModel::isSessionsDrillActive()
{
    return OnboardingCoordinator::shared().isSessionsDrillActive();
}

#include "moc_ActivityHeaderModel.cpp"
