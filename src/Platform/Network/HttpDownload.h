#pragma once

#include "Platform/Network/Http.h"

#include <functional>

namespace Http {

/// Writes a large answer into a new file as it arrives, and answers with its status. `progress` gets the number of bytes
/// so far. Redirects are followed to any server, but never from a secure one to a plain one: send no keys this way.
/// A file that can't be written counts as `Oversized`. After a failure the caller removes what there is of the file.
[[nodiscard]] QCoro::Task<Result<int, HttpError>> download(Request request, QString path,
                                                           std::function<void(qint64)> progress, std::stop_token stop);

} // namespace Http
