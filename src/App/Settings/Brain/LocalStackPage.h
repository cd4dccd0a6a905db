#pragma once

#include "App/Settings/SettingsPage.h"
#include "Platform/Field.h"
#include "Platform/StopScope.h"

#include <QCoroTask>

struct RuntimeRow
{
    Q_GADGET
    FIELD(QString, title)
    FIELD(QString, detail)
    FIELD(bool, installed)
    FIELD(bool, online)
};

/// The model servers of this machine, and the buttons that start and stop them.
class LocalStackPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QString, memoryLine)
    // These three are empty while there is no recommendation.
    SHOWN(QString, memoryNeed)
    SHOWN(QString, recommendation)
    SHOWN(QString, reason)
    SHOWN(bool, isMemoryEnough)
    SHOWN(int, runtimeCount)
    SHOWN(QList<RuntimeRow>, runtimes)
    SHOWN(bool, isBusy)
    SHOWN(QString, lastAction)

public:
    explicit LocalStackPage(AppState &app);

    Q_INVOKABLE void launchLLM();
    Q_INVOKABLE void startAll();
    Q_INVOKABLE void stop();
    Q_INVOKABLE void refresh();

private:
    enum class WithoutModels { Recommend, Scan };
    QCoro::Task<> refreshAndRecommend(WithoutModels withoutModels);

    StopScope m_life;
};
