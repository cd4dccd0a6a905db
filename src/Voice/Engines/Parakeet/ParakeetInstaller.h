#pragma once

#include "Voice/Engines/Parakeet/ParakeetModel.h"
#include "Voice/Engines/SpeechInstaller.h"

/// Installs one of the large models. The one that was installed last is used.
class ParakeetInstaller : public SpeechInstaller
{
    Q_OBJECT
    /// "v2" or "v3"; empty without any.
    PUBLISHED(QString, used, setUsed)

public:
    /// Looks at the disk in the background; until then no model counts as installed.
    ParakeetInstaller();
    static ParakeetInstaller &shared();

    QString statusLine() const override;

    /// Installs "v2" or "v3", and uses it from then on. A model that is on disk is not fetched again.
    Q_INVOKABLE void install(const QString &version);
    Q_INVOKABLE void openModelPage() const;

private:
    QString setupLog() const override;
    QCoro::Task<> noteInstalled() override;
};
