/*
 * Supplies the strips with rows and texts from the health, chat and onboarding state and the
 * schedule store. The health rows are kept in a model and assigned anew on each change, whereas
 * the confirmation and timer texts are worked out whenever QML reads them. For those, a change
 * only emits timesChanged, which makes QML read them again.
 */
#include "Notch/Strips/StatusStripsModel.h"

#include "Agent/Approval/IslandConfirmPolicy.h"
#include "App/Onboarding/OnboardingCoordinator.h"
#include "Errands/Schedule/SpokenScheduleStore.h"
#include "Island/HealthStripVisibility.h"
#include "Notch/AppForQml.h"
#include "Platform/Facilities/Clock.h"
#include "Platform/Facilities/Pasteboard.h"
#include "Platform/Platform.h"

static std::chrono::seconds timeUntil(const QDateTime &moment)
{
    return SpokenSchedulePolicy::timeLeft(moment, Platform::current().clock->now());
}

// Binds to the shared state, so AppForQml::state must be set before QML first uses this singleton.
StatusStripsModel::StatusStripsModel() : m_app(*AppForQml::state)
{
    connect(m_app.health(), &HealthState::healthStripItemsChanged, this, &StatusStripsModel::listHealthRows);
    connect(&OnboardingCoordinator::shared(), &OnboardingCoordinator::isPresentedChanged, this,
            &StatusStripsModel::listHealthRows);
    connect(m_app.chat(), &ChatState::islandConfirmChanged, this, &StatusStripsModel::timesChanged);
    connect(&SpokenScheduleStore::shared(), &SpokenScheduleStore::itemsChanged, this, &StatusStripsModel::timesChanged);
    // The signals report only later changes, so the first list is made here.
    listHealthRows();
}

void StatusStripsModel::listHealthRows()
{
    // No health rows show during onboarding; the connection to isPresentedChanged brings them back
    // once it ends.
    m_healthRows.assign(OnboardingCoordinator::shared().isPresented()
                            ? QList<HealthStripItem>()
                            : HealthStripVisibility::visible(m_app.health()->healthStripItems()));
}

QString StatusStripsModel::confirmFootnote() const
{
    const auto &card = m_app.chat()->islandConfirm();
    return card ? IslandConfirmPolicy::footnote(*card, timeUntil(card->expiresAt)) : QString();
}

QString StatusStripsModel::timerID()
{
    // The next timer is looked up anew on each read, here and in the two methods below, so the
    // texts move on to another timer or turn empty as the store changes.
    const auto timer = SpokenScheduleStore::shared().nextTimer();
    return timer ? timer->id : QString();
}

QString StatusStripsModel::timerLine()
{
    const auto timer = SpokenScheduleStore::shared().nextTimer();
    return timer ? timer->islandLine(Platform::current().clock->now()) : QString();
}

QString StatusStripsModel::timerCountdown()
{
    const auto timer = SpokenScheduleStore::shared().nextTimer();
    return timer ? SpokenSchedulePolicy::formatDurationForSpeech(timeUntil(timer->fireAt)) : QString();
}

void StatusStripsModel::cancelTimer(const QString &id)
{
    SpokenScheduleStore::shared().cancel(id);
}

void StatusStripsModel::copy(const QString &text)
{
    Platform::current().pasteboard->setText(text);
}

#include "moc_StatusStripsModel.cpp"
