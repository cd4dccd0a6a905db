#pragma once

#include "Sessions/Continue/ContinueStackPolicy.h"

#include <QJsonObject>

/// The questions to the ranking service, and its answers.
namespace DravoKeystepFormat {

/// The card id behind each of the names by which the service knows them.
using CriteriaKeys = QHash<QString, QString>;

struct PreparedRequest
{
    QJsonObject body;
    CriteriaKeys criteriaKeys;
};

/// About the best five by our own ranking; none without candidates. The user's own titles are not told.
std::optional<PreparedRequest> prepare(const QList<ContinueStackPolicy::Candidate> &candidates, const QDateTime &now,
                                       const QString &home);

ContinueStackPolicy::DravoVerdict parse(QByteArrayView data, const CriteriaKeys &criteriaKeys);

} // namespace DravoKeystepFormat
