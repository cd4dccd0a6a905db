#pragma once

#include <QList>
#include <QString>

/// How the state of the messaging gateway is put into words.
namespace GatewayDoctorPolicy {

struct Check
{
    QString id;
    QString title;
    bool ok = false;
    QString detail;

    QString mark() const;
    bool operator==(const Check &) const = default;
};

struct Report
{
    QList<Check> checks;
    bool overallOK = false;
    QString summary;
};

Check automationCheck(bool isReachable);

/// Markdown.
QString chatBody(const Report &report);
QString menuStatusTitle(bool enabled, bool online, const QString &statusLine);

} // namespace GatewayDoctorPolicy
