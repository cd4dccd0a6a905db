#pragma once

#include "Platform/Http.h"

#include <QNetworkReply>

#include <memory>

using HttpReply = std::unique_ptr<QNetworkReply, QScopedPointerDeleteLater>;

/// Qt's network access, set up so that it does what `Http` promises.
namespace HttpConnections {

/// Sends `request` and follows no redirect.
HttpReply start(const Http::Request &request);

} // namespace HttpConnections
