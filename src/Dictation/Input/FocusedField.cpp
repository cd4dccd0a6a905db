#include "Dictation/Input/FocusedField.h"

#include "Desktop/AccessibilityGate.h"
#include "Desktop/Control/FieldEntry.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/Pasteboard.h"
#include "Platform/Platform.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

constexpr KeyCode insertKey = 114, pasteKey = 399;

std::optional<DesktopWindow> FocusedField::activeWindow(std::optional<int> pid)
{
    const Windows &windows = *Platform::current().windows;
    const WindowId active = windows.active();
    for (const DesktopWindow &window : windows.all()) {
        if (window.id == active && window.ownerPid == pid.value_or(window.ownerPid)
            && window.ownerPid != QCoreApplication::applicationPid())
            return window;
    }
    return {};
}

std::optional<FocusedField> FocusedField::of(std::optional<int> pid)
{
    const int owner = pid ? *pid : activeWindow({}).value_or(DesktopWindow()).ownerPid;
    if (owner <= 0 || owner == QCoreApplication::applicationPid() || !AccessibilityGate::isTrusted())
        return {};
    const Accessibility &accessibility = *Platform::current().accessibility;
    accessibility.switchOn();
    const auto element = accessibility.focusedElement(owner);
    if (!element)
        return {};
    const AccessibleDetails details = accessibility.details({*element}).constFirst();
    return details.role.isEmpty() ? std::nullopt : std::optional(FocusedField{*element, details});
}

bool FocusedField::takesText() const
{
    return details.isEditable || details.isSecure || details.isTerminal || isInPage;
}

bool FocusedField::isCell() const
{
    return details.role == "AXCell"_L1 || details.role == "AXTable"_L1;
}

FocusedField FocusedField::atCaret() const
{
    const Accessibility &accessibility = *Platform::current().accessibility;
    if (details.role == "AXWebArea"_L1 && !details.isEditable) {
        const auto inner = accessibility.paragraphAtCaret(element);
        return inner ? FocusedField{*inner, accessibility.details({*inner}).constFirst(), true} : *this;
    }
    const AccessibleElement paragraph = text() ? FieldEntry::paragraphAtCaret(element) : element;
    return paragraph == element ? *this : FocusedField{paragraph, accessibility.details({paragraph}).constFirst()};
}

std::optional<AccessibleText> FocusedField::text() const
{
    if ((!details.isEditable && !isInPage) || details.isSecure)
        return {};
    return Platform::current().accessibility->text(element);
}

Written FocusedField::setTextOnElement(const QString &inserted, TextRange range) const
{
    Accessibility &accessibility = *Platform::current().accessibility;
    if (const Written written = accessibility.replace(element, range, inserted); written != Written::No)
        return written;
    auto content = text();
    if (!content || range.location + range.length > content->value.size())
        return Written::No;
    content->value.replace(range.location, range.length, inserted);
    const Written written = accessibility.setValue(element, content->value);
    if (written == Written::Yes)
        accessibility.select(element, content->selectionAfter(range, inserted.size()));
    return written;
}

bool FocusedField::paste(const QString &text, WindowId window, Into into, const std::stop_token &arrived,
                         const std::function<bool()> &mayPress)
{
    const Platform &platform = Platform::current();
    // Terminals paste the desktop's selection. Elsewhere, taking that over would drop the selected text that is to be
    // replaced.
    QList boards{Pasteboard::Board::General};
    if (into == Into::Terminal)
        boards << Pasteboard::Board::Selection;
    // Unlike Ctrl+V, neither needs a Latin letter on the keyboard.
    const QList<KeyCode> chord = into == Into::TerminalInPage ? QList{pasteKey} : QList{Key::leftShift, insertKey};
    const auto askForPaste = [&] { return mayPress() && platform.keys->postChordTo(window, chord); };
    return platform.pasteboard->lend(text, boards, window, askForPaste, arrived);
}
