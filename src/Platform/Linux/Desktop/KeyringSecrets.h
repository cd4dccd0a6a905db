#pragma once

#include "Platform/Facilities/Secrets.h"
#include "Platform/Linux/Desktop/Keyring.h"

#include <QEventLoop>
#include <QThread>

#include <chrono>
#include <memory>

/// Secrets in the user's keyring. What the keyring doesn't have yet lies in a file that only the user can read, from
/// which the keyring takes it over as soon as it can.
class KeyringSecrets : public Secrets
{
public:
    /// A change that the keyring doesn't take within `patience` is saved in the file, also at the end.
    KeyringSecrets(std::unique_ptr<Keyring> keyring, QString file,
                   std::chrono::milliseconds patience = std::chrono::seconds(3));
    ~KeyringSecrets() override;

    QString value(const QString &name) const override;
    void set(const QString &name, const QString &value) override;
    bool isReady() const override;

private:
    void work();
    void wakeWorker();
    void readFile();
    bool readKeyring();
    bool writeKeyring();
    void writeFile();

    const std::unique_ptr<Keyring> m_keyring;
    const QString m_file;
    const std::chrono::milliseconds m_patience;

    // These are guarded, as are the inherited `m_values`, which hold what the keyring has.
    QMap<QString, QString> m_changes; ///< not yet in the keyring; an empty text removes
    bool m_isReady = false;
    bool m_hasChanged = false;
    bool m_hasOpened = true; ///< the keyring is worth a try
    bool m_isEnding = false;

    // These two are the worker's alone.
    bool m_isFileBehind = false; ///< the last attempt to write it has failed
    bool m_willTryAgain = false;

    const std::unique_ptr<QThread> m_worker;
    QEventLoop m_idle; ///< the worker waits in it, so that the keyring's own messages are handled
};
