#pragma once

#include "Quota/QuotaFetchError.h"
#include "Quota/ToolRun.h"

#include <QJsonObject>

/// Asks the Grok tool in its agent mode, by JSON-RPC in lines. One request at a time; the tool ends with this object.
class GrokRPCClient
{
public:
    using Reply = Result<QJsonValue, QuotaFetchError>;

    /// Looks at the disk, and not along the search path. Empty if there is none.
    static QString findTool(const QProcessEnvironment &env);

    GrokRPCClient(const QString &tool, QProcessEnvironment env);

    [[nodiscard]] QCoro::Task<Reply> initialize(std::stop_token stop);
    /// A credits document.
    [[nodiscard]] QCoro::Task<Reply> fetchBillingResult(std::stop_token stop);

private:
    QCoro::Task<Reply> request(QString method, QJsonObject params, std::chrono::seconds timeout, std::stop_token stop);
    std::optional<QJsonValue> takeReply(qint64 id);

    ToolRun m_run;
    qint64 m_lastID = 0;
};
