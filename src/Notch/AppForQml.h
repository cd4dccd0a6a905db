/*
 * Registers the application's objects with QML without touching their classes: each struct here
 * speaks for a foreign type. `App` hands out an object, the `AppState` kept in `state`; the topics
 * are only described, so that QML can use their members but not create them. `state` must be set
 * before QML asks for `App`, and before a `ChatDocument` or a `ChatFeed` is made, as both read it
 * in their constructors.
 */
#pragma once

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Delegation/DelegationState.h"
#include "App/Health/HealthState.h"
#include "App/Island/IslandState.h"
#include "App/Mail/MailState.h"
#include "App/Presentation/PresentationState.h"
#include "App/Quotas/QuotaState.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "System/SystemResourceMonitor.h"

#include <QQmlEngine>

/// Gives QML the application state under the name `App`.
struct AppForQml
{
    Q_GADGET
    QML_FOREIGN(AppState)
    QML_NAMED_ELEMENT(App)
    QML_SINGLETON

public:
    inline static AppState *state = nullptr;
    static AppState *create(QQmlEngine *, QJSEngine *)
    {
        // QML would otherwise count a singleton it gets from `create` as its own and delete it.
        QJSEngine::setObjectOwnership(state, QJSEngine::CppOwnership);
        return state;
    }
};

/// Lets QML and its lint know the members of a topic.
#define TOPIC_FOR_QML(Topic)     \
    struct Topic##ForQml         \
    {                            \
        Q_GADGET                 \
        QML_FOREIGN(Topic)       \
        QML_NAMED_ELEMENT(Topic) \
        QML_UNCREATABLE("")      \
    };

TOPIC_FOR_QML(ActivityState)
TOPIC_FOR_QML(IslandState)
TOPIC_FOR_QML(TalkState)
TOPIC_FOR_QML(ChatState)
TOPIC_FOR_QML(DelegationState)
TOPIC_FOR_QML(BrainState)
TOPIC_FOR_QML(KeyField)
TOPIC_FOR_QML(SessionsState)
TOPIC_FOR_QML(QuotaState)
TOPIC_FOR_QML(CompanionState)
TOPIC_FOR_QML(CompanionHudController)
TOPIC_FOR_QML(PresentationState)
TOPIC_FOR_QML(HealthState)
TOPIC_FOR_QML(MailState)
TOPIC_FOR_QML(IslandConfirmFlow)
TOPIC_FOR_QML(SystemResourceMonitor)
