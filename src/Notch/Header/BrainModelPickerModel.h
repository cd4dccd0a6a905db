#pragma once

#include "Platform/Published.h"
#include "Platform/StopScope.h"
#include "Settings/SettingsChoices.h"

#include <QtQml/qqmlregistration.h>

class AppState;

/// The state of the model picker while it is open.
class BrainModelPickerModel : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariantList providers READ providers CONSTANT)
    PUBLISHED(QString, provider, setProvider) ///< the provider's raw value
    PUBLISHED(QStringList, models, setModels)
    PUBLISHED(QString, query, setQuery)
    PUBLISHED(QStringList, filtered, setFiltered)
    PUBLISHED(bool, loading, setLoading, true)
    PUBLISHED(QString, detail, setDetail) ///< why the last load failed

public:
    BrainModelPickerModel();

    /// A list of maps with `id` and `title`.
    static QVariantList providers();

    Q_INVOKABLE void refresh();
    Q_INVOKABLE void chooseProvider(const QString &rawValue);
    Q_INVOKABLE void chooseModel(const QString &model);
    Q_INVOKABLE void openBrainSettings();

Q_SIGNALS:
    /// The picker can be closed.
    void selected();

private:
    AppState &m_app;
    StopScope m_load;
};
