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

/// Asks about the best five by `heuristicRank`; none without candidates. The titles that the user gave stay here.
std::optional<PreparedRequest> prepare(const QList<ContinueStackPolicy::Candidate> &candidates, const QDateTime &now,
                                       const QString &home);

ContinueStackPolicy::DravoVerdict parse(QByteArrayView data, const CriteriaKeys &criteriaKeys);

} // namespace DravoKeystepFormat
