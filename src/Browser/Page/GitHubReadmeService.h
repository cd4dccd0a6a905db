#pragma once

#include <QCoroTask>
#include <QString>

#include <optional>
#include <stop_token>

namespace GitHubReadmeService {

struct Readme
{
    QString text;
    QString sourceURL;
};

/// None for any other page than a repository's, for one that shows its README already, and after every failure.
[[nodiscard]] QCoro::Task<std::optional<Readme>> fetchReadmeIfNeeded(QString pageURL, QString existingVisibleText,
                                                                     std::stop_token stop);

} // namespace GitHubReadmeService
