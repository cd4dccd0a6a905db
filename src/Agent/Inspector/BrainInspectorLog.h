#pragma once

#include <QString>

#include <optional>

/// What the assistant last held back, and how its last work was judged. It belongs to the main thread.
class BrainInspectorLog
{
public:
    static BrainInspectorLog &shared();

    void noteSuppressed(const QString &line);
    void noteVerify(const QString &line);

    const std::optional<QString> &lastSuppressed() const { return m_lastSuppressed; }
    const std::optional<QString> &lastVerify() const { return m_lastVerify; }

private:
    std::optional<QString> m_lastSuppressed;
    std::optional<QString> m_lastVerify;
};
