#pragma once

#include "Platform/Facilities/Accessibility.h"
#include "Platform/Linux/AtSpi/AtSpiFocus.h"
#include "Platform/Linux/AtSpi/AtSpiGrid.h"

#include <QDBusConnection>
#include <QThreadPool>
#include <QVariant>

#include <memory>
#include <mutex>

/// Speaks AT-SPI over Qt's D-Bus: with AT-SPI's own library a hung program would block this one for 15 s.
class AtSpiAccessibility : public Accessibility
{
public:
    /// Call it before Qt shows the first view. Qt then asks the accessibility service twice, and if that hangs it would
    /// wait 25 s each time.
    static void keepQtFromHanging();

    explicit AtSpiAccessibility(double scale) : m_scale(scale) {}
    ~AtSpiAccessibility() override;

    std::optional<AccessibleElement> application(int pid) const override;
    QList<AccessibleElement> children(const AccessibleElement &element) const override;
    QString role(const AccessibleElement &element) const override;
    QString name(const AccessibleElement &element) const override;
    std::optional<int> selectedChild(const AccessibleElement &element) const override;
    bool selectChild(const AccessibleElement &element, int index) override;
    int unmarkCells(const AccessibleElement &sheet) override;

    void switchOn() const override;
    bool isOn() const override;
    void followFocusIfOn() override;
    QList<AccessibleDetails> details(const QList<AccessibleElement> &elements) const override;
    QList<AccessibleElement> someChildren(const AccessibleElement &element, int first, int count) const override;
    QList<AccessibleContent> contents(const QList<AccessibleElement> &elements) const override;
    QList<std::pair<AccessibleElement, QString>> paragraphsFrom(const AccessibleElement &paragraph, Towards side,
                                                                qsizetype mostCharacters) const override;
    QList<AccessibleCell> cellsOnScreen(const AccessibleElement &sheet) const override;
    AccessibleCells cellsAround(const AccessibleElement &sheet, const QList<AccessibleCell> &shown) const override;
    std::optional<AccessibleElement> cell(const AccessibleElement &sheet, int row, int column) const override;
    std::optional<AccessibleElement> focusedElement(int pid) const override;
    QList<AccessibleElement> boxesAround(const AccessibleElement &element, Outermost outermost) const override;
    QString address(const AccessibleElement &link) const override;
    QStringList landmarks(const AccessibleElement &element) const override;
    std::optional<AccessibleText> text(const AccessibleElement &element) const override;
    std::optional<double> highestValue(const AccessibleElement &element) const override;
    std::optional<AccessibleElement> paragraphAtCaret(const AccessibleElement &page) const override;
    bool isSelectionWider(const AccessibleElement &paragraph) const override;
    QList<AccessibleElement> closedMenus(const AccessibleElement &element) const override;
    bool isSilencedByPress(const AccessibleElement &element) const override;
    std::optional<QRectF> placeToClick(const AccessibleElement &element) const override;
    bool isCoveredAt(const AccessibleElement &element, QPoint place) const override;
    bool isOfLibreOffice(const AccessibleElement &element) const override;
    std::optional<bool> press(const AccessibleElement &element) override;
    bool focus(const AccessibleElement &element) override;
    bool select(const AccessibleElement &element, TextRange range) override;
    Written replace(const AccessibleElement &element, TextRange range, const QString &text) override;
    Written setValue(const AccessibleElement &element, const QString &text) override;

private:
    class OwnLine;

    /// The accessibility bus, connected at the first question, and again after the connection was lost.
    QDBusConnection bus() const;
    void followFocus() const;
    /// The address at which the element's program can be reached without the bus; empty if there is none.
    QString ownAddress(const AccessibleElement &element) const;
    /// `interface` without "org.a11y.atspi.". Invalid without an answer.
    QVariant ask(const AccessibleElement &element, const QString &interface, const QString &method,
                 const QVariantList &arguments = {}) const;
    QVariant property(const AccessibleElement &element, const QString &interface, const QString &name) const;

    AtSpiGrid gridOf(const AccessibleElement &element, bool isGtk4) const;

    const double m_scale;
    mutable std::mutex m_joining;
    mutable std::once_flag m_switchedOn, m_following;
    mutable AtSpiFocus m_focus;
    QList<std::shared_ptr<OwnLine>> m_lines; ///< of former presses
    QThreadPool m_start;
};
