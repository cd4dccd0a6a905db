#pragma once

#include "Voice/Engines/SpeechInstaller.h"

/// Installs the default speech engine.
class ViriduInstaller : public SpeechInstaller
{
    Q_OBJECT

public:
    /// Looks at the disk in the background; until then the engine counts as not installed.
    ViriduInstaller();
    static ViriduInstaller &shared();

    QString statusLine() const override;

    /// Does nothing during an installation, or after a complete one.
    Q_INVOKABLE void install();
    /// The engine is there, but doesn't work: offers the installation again.
    void noteDamage();
    Q_INVOKABLE void openModelPage() const;

private:
    QString setupLog() const override;
};
