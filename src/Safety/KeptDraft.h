#pragma once

#include "Platform/DelayedWork.h"
#include "Settings/DraftSettings.h"

#include <QObject>

/// What the user has typed and not sent. It is there again after a restart, but for the keys in it.
class KeptDraft : public QObject
{
public:
    using Typed = std::function<QString()>;

    KeptDraft(const TextSetting &setting, Typed typed);

    QString stored() const { return m_setting(); }
    /// Stores it once the user pauses.
    void storeSoon();
    void storeNow();

private:
    void store(const QString &redacted);

    const TextSetting &m_setting;
    const Typed m_typed;
    DelayedWork m_pause;
};
