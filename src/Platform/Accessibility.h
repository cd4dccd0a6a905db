#pragma once

#include <QList>
#include <QString>

#include <optional>

/// A control of another program. It may be gone at any time; questions about it then have no answer.
struct AccessibleElement
{
    QString program;
    QString path;

    bool operator==(const AccessibleElement &) const = default;
};

/// The controls of other programs. Each question waits up to half a second for a hung one, so ask from any thread but
/// the main one.
class Accessibility
{
public:
    virtual ~Accessibility() = default;

    /// The root of a program's elements; none if it shows none.
    virtual std::optional<AccessibleElement> application(int /*pid*/) const { return {}; }
    virtual QList<AccessibleElement> children(const AccessibleElement &) const { return {}; }
    /// As AT-SPI names it: "page tab list", "push button".
    virtual QString role(const AccessibleElement &) const { return {}; }
    virtual QString name(const AccessibleElement &) const { return {}; }

    /// By its place among the children.
    virtual std::optional<int> selectedChild(const AccessibleElement &) const { return {}; }
    virtual bool selectChild(const AccessibleElement &, int /*index*/) { return false; }
};
