#pragma once

#include <QCoroTask>
#include <QDateTime>
#include <QJsonArray>
#include <QJsonObject>
#include <QString>
#include <QStringList>
#include <QUuid>

#include <optional>

// For the precompiled headers: these types are made there once, and not again in each of some thousand files.
static_assert(sizeof(std::optional<QString>) && sizeof(std::optional<QStringList>) && sizeof(std::optional<QByteArray>)
              && sizeof(std::optional<QUuid>) && sizeof(std::optional<QDateTime>) && sizeof(std::optional<QJsonObject>)
              && sizeof(std::optional<bool>) && sizeof(std::optional<int>) && sizeof(std::optional<double>)
              && sizeof(QCoro::Task<>) && sizeof(QCoro::Task<QString>) && sizeof(QCoro::Task<bool>));
