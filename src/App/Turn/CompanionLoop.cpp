#include "App/Turn/CompanionLoop.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Talk/TalkState.h"
#include "Errands/Schedule/SpokenScheduleStore.h"
#include "Settings/ToolSettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Talk/BackgroundTalkWork.h"
#include "Voice/Talk/VoiceThreadStore.h"

#include <QPointer>

using namespace Qt::StringLiterals;

static QCoro::Task<QString> runJob(QPointer<AppState> app, BackgroundTalkJob job)
{
    if (!app)
        co_return u"FAILED: app unavailable"_s;
    DelegationState &delegation = *app->delegation();
    const QString task = delegation.polishSidecarTask(job.task);
    const SidecarResult result =
        co_await delegation.dispatchAndWait(task, job.cwd ? job.cwd : delegation.inferCwd(task));
    co_return result.narration;
}

static void reportJob(const QPointer<AppState> &app, const BackgroundTalkJob &job)
{
    if (!app)
        return;
    const QString title = "Background work "_L1 + Cases::rawValue(job.status);
    const QString line = job.resultPreview.isEmpty() ? title : title + ": "_L1 + job.resultPreview;
    app->activity()->pushActivity(ActivityKind::Lifecycle, title, job.resultPreview);
    app->activity()->tellNews(line);
    app->talk()->announceIfAllowed(line);
}

void startCompanionLoop(AppState &app)
{
    VoiceThreadStore::shared();
    QObject::connect(
        &SpokenScheduleStore::shared(), &SpokenScheduleStore::fired, &app, [&app](const SpokenScheduleItem &item) {
            app.activity()->pushActivity(ActivityKind::Lifecycle, Cases::label(item.kind), item.spokenFire());
            app.activity()->setStatusMessage(item.spokenFire());
            app.talk()->announceIfAllowed(item.spokenFire());
            const bool isMute = !BrillhavenSettings::spokenRepliesEnabled() || BrillhavenSettings::silentWorkMode();
            if (isMute) // else the announcement writes it into the chat
                app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::Assistant, item.spokenFire(), {},
                                                   ChatTurnOrigin::Unknown);
        });
    QObject::connect(&SpokenScheduleStore::shared(), &SpokenScheduleStore::missed, &app, [&app](const QString &items) {
        app.activity()->pushActivity(ActivityKind::Lifecycle, u"Missed"_s, items);
        const QString line = u"Missed: "_s + items;
        app.activity()->tellNews(line);
        app.chat()->appendReply({line}, ChatTurnOrigin::Unknown);
    });
    BackgroundTalkWork &work = BackgroundTalkWork::shared();
    work.runner = std::bind_front(runJob, QPointer(&app));
    work.onFinished = std::bind_front(reportJob, QPointer(&app));
}
