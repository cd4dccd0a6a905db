#pragma once

#include <QStringList>

/// Which of NVIDIA NIM's many models are offered, and under what name.
namespace NimModelCatalogPolicy {

/// The ids in the answer to "/models", trimmed and each once.
QStringList parseModelIds(const QByteArray &body);
/// Models such as "bge-m3" and "nomic-embed-text" only make texts comparable, and refuse every question.
bool isForSearchOnly(const QString &model);
/// Models for search only, and those that hang on the hosted service.
bool isExcludedFromSelection(const QString &model);
/// The short list to choose from. `current` may be empty.
QStringList popularModels(const QStringList &available, const QStringList &presets, const QString &current,
                          qsizetype limit);
QString displayLabel(const QString &model);

} // namespace NimModelCatalogPolicy
