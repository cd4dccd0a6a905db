#pragma once

#include "App/AppState.h"
#include "App/BrainState.h"
#include "App/ChatState.h"
#include "App/CompanionState.h"
#include "App/DelegationState.h"
#include "App/HealthState.h"
#include "App/IslandConfirmFlow.h"
#include "App/IslandState.h"
#include "App/MailState.h"
#include "App/PresentationState.h"
#include "App/QuotaState.h"
#include "App/SessionsState.h"
#include "App/TalkState.h"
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

TOPIC_FOR_QML(IslandState)
TOPIC_FOR_QML(TalkState)
TOPIC_FOR_QML(ChatState)
TOPIC_FOR_QML(DelegationState)
TOPIC_FOR_QML(BrainState)
TOPIC_FOR_QML(SessionsState)
TOPIC_FOR_QML(QuotaState)
TOPIC_FOR_QML(CompanionState)
TOPIC_FOR_QML(PresentationState)
TOPIC_FOR_QML(HealthState)
TOPIC_FOR_QML(MailState)
TOPIC_FOR_QML(IslandConfirmFlow)
TOPIC_FOR_QML(SystemResourceMonitor)
