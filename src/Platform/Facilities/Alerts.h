#pragma once

#include <QCoroTask>
#include <QStringList>

#include <optional>

struct Alert
{
    enum Style { Informational, Warning };

    QString title;
    QString message;
    QStringList buttons; ///< the first is the default
    Style style = Informational;
};

/// Questions to the user, each in a window of its own.
class Alerts
{
public:
    virtual ~Alerts() = default;

    /// The number of the button that the user chose; none if the window was closed or can't be shown.
    virtual QCoro::Task<std::optional<int>> ask(Alert) { co_return std::nullopt; }
};
