#pragma once

#include "Platform/Network/Http.h"

#include <QNetworkProxy>
#include <QNetworkReply>

#include <memory>

using HttpReply = std::unique_ptr<QNetworkReply, QScopedPointerDeleteLater>;

/// Qt's network access, set up so that it does what `Http` promises.
namespace HttpConnections {

/// Sends `request` by way of `proxy` and follows no redirect.
HttpReply start(const Http::Request &request, const QNetworkProxy &proxy);

} // namespace HttpConnections
