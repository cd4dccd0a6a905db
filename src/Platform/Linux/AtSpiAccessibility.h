#pragma once

#include "Platform/Accessibility.h"

#include <QDBusConnection>
#include <QVariant>

#include <mutex>

/// Speaks AT-SPI over Qt's D-Bus: its own library would let a hung program hold us for 15 s.
class AtSpiAccessibility : public Accessibility
{
public:
    ~AtSpiAccessibility() override;

    std::optional<AccessibleElement> application(int pid) const override;
    QList<AccessibleElement> children(const AccessibleElement &element) const override;
    QString role(const AccessibleElement &element) const override;
    QString name(const AccessibleElement &element) const override;
    std::optional<int> selectedChild(const AccessibleElement &element) const override;
    bool selectChild(const AccessibleElement &element, int index) override;

private:
    /// Joined at the first question, and again after it was lost.
    QDBusConnection bus() const;
    /// `interface` without "org.a11y.atspi.". Invalid without an answer.
    QVariant ask(const AccessibleElement &element, const QString &interface, const QString &method,
                 const QVariantList &arguments = {}) const;
    QVariant property(const AccessibleElement &element, const QString &interface, const QString &name) const;

    mutable std::mutex m_joining;
};
