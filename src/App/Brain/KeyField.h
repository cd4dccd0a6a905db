#pragma once

#include "Platform/Published.h"
#include "Voice/Credentials/CredentialOutcome.h"

#include <functional>

/// Where the user enters one provider's key, and what is shown around it.
class KeyField : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QString name READ name CONSTANT)
    Q_PROPERTY(QString placeholder READ placeholder CONSTANT)
    Q_PROPERTY(QString note READ note CONSTANT)
    PUBLISHED(QString, draft, setDraft) ///< what has been typed
    PUBLISHED(QString, label, setLabel) ///< of the credential in force
    PUBLISHED(QString, message, setMessage) ///< how the last action ended
    PUBLISHED(bool, hasKey, setHasKey) ///< saved, or in the environment
    PUBLISHED(bool, isOK, setIsOK) ///< a key or a sign-in can be used
    PUBLISHED(bool, isBusy, setIsBusy) ///< a sign-in, check or test runs

public:
    struct Status
    {
        QString label;
        bool hasKey = false;
        bool isOK = hasKey;
    };

    struct Store
    {
        std::function<CredentialOutcome(const QString &)> save;
        std::function<CredentialOutcome()> clear; ///< none if the key can only be replaced
        std::function<Status()> status; ///< none if the owner calls `show` itself
        bool usesFiles = true; ///< then its functions run on another thread
        QString name = {}; ///< "Anthropic API key"
        QString placeholder = {};
        QString note = {}; ///< where to get one
    };

    KeyField(Store store, const QString &label, QObject *owner);

    const QString &name() const { return m_store.name; }
    const QString &placeholder() const { return m_store.placeholder; }
    const QString &note() const { return m_store.note; }

    /// A key that the store refuses stays in the field.
    Q_INVOKABLE void save();
    Q_INVOKABLE void clear();
    Q_INVOKABLE void refresh();
    /// Asks the store on the calling thread.
    void refreshNow();
    void show(const Status &status);

Q_SIGNALS:
    /// Also when the key was refused: `message` says how it went.
    void saveEnded();
    void cleared();

private:
    struct Step
    {
        std::function<CredentialOutcome()> work;
        std::function<void(const CredentialOutcome &)> done;
    };

    void enqueue(Step step);
    void runFirstStep();

    const Store m_store;
    QList<Step> m_steps; ///< done one by one, so that a clearing never overtakes a save
};
