#include "System/LocalStackService.h"

#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

LocalStackService &LocalStackService::shared()
{
    return Platform::current().shared<LocalStackService>();
}

QCoro::Task<> LocalStackService::launchRecommended(std::optional<Model> model)
{
    m_lastAction = u"Brillhaven can't start %1 yet — start the server yourself"_s.arg(model ? model->displayName
                                                                                            : u"a local model"_s);
    co_return;
}

QCoro::Task<> LocalStackService::launchFullStack(std::optional<Model> model)
{
    return launchRecommended(std::move(model));
}

void LocalStackService::stopLLMServer()
{
    m_lastAction = u"Brillhaven has started no model server that it could stop"_s;
}
