#pragma once

#include <QList>
#include <QRectF>
#include <QString>
#include <QStringList>

#include <optional>

/// A control of another program. It may be gone at any time; questions about it then have no answer.
struct AccessibleElement
{
    QString program;
    QString path;

    bool operator==(const AccessibleElement &) const = default;
};

struct AccessibleDetails
{
    QString role; ///< "AXButton", "AXTextField"; empty if the element did not answer
    QString title = {};
    QString value = {}; ///< the beginning of its text; never a password
    QString description = {}; ///< also its tool tip
    QString placeholder = {}; ///< of a field; a browser makes it the title of one that has no other
    QString roleDescription = {};
    std::optional<QString> url = {};
    std::optional<QRectF> frame = {}; ///< in pixels from the desktop's top left; none where it can't be clicked
    int childCount = 0;
    bool isEnabled = true;
    bool isShowing = true;
    bool isActive = false; ///< the window that has the keys
    bool isFocused = false;
    bool isModal = false; ///< a dialog that blocks its program's other windows
    bool isEditable = false;
    bool isSecure = false;
    bool isTerminal = false;
    bool isLayoutOnly = false; ///< a nameless box that only arranges its children
};

/// In the units of `QString`.
struct TextRange
{
    qsizetype location = 0;
    qsizetype length = 0;

    bool operator==(const TextRange &) const = default;
};

struct AccessibleText
{
    QString value;
    std::optional<TextRange> selection = {}; ///< of no length at the caret
};

enum class Written {
    No,
    Yes,
    Unknown, ///< the program did not answer, and may still do it: another try could write the text twice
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

    /// Asks programs to show their controls, once in a run, and follows the focus. That slows them a little and the
    /// desktop remembers it, so it is left until controls are needed. Some programs heed it only when they start.
    virtual void switchOn() const {}
    /// Whether programs were asked, by whomever. Waits for the desktop's answer.
    virtual bool isOn() const { return false; }
    /// Follows the focus if programs were asked before. Does not wait; main thread only.
    virtual void followFocusIfOn() {}
    /// One for each, asked for together.
    virtual QList<AccessibleDetails> details(const QList<AccessibleElement> &elements) const
    {
        return QList<AccessibleDetails>(elements.size());
    }
    /// A stretch of them: a table may have more than its program can list in time.
    virtual QList<AccessibleElement> someChildren(const AccessibleElement &, int /*first*/, int /*count*/) const
    {
        return {};
    }
    virtual std::optional<AccessibleElement> focusedElement(int /*pid*/) const { return {}; }
    enum class Outermost { Left, Taken };
    /// What it lies in, the innermost first, within its page or window, or with that.
    virtual QList<AccessibleElement> boxesAround(const AccessibleElement &, Outermost = Outermost::Left) const
    {
        return {};
    }
    /// Names, ids and style classes of an element and of those around it, within its page or window.
    virtual QStringList landmarks(const AccessibleElement &) const { return {}; }
    virtual std::optional<AccessibleText> text(const AccessibleElement &) const { return {}; }
    /// The highest value of a slider or scroll bar.
    virtual std::optional<double> highestValue(const AccessibleElement &) const { return {}; }
    /// In a page that another process draws for its program, and that isn't told to be editable where it is.
    virtual std::optional<AccessibleElement> paragraphAtCaret(const AccessibleElement &) const { return {}; }
    /// What is selected in this paragraph, be it nothing, goes on in the next or the former one.
    virtual bool isSelectionWider(const AccessibleElement &) const { return false; }

    /// The closed menus that hide a menu's item, the outermost first. `press` opens one.
    virtual QList<AccessibleElement> closedMenus(const AccessibleElement &) const { return {}; }
    /// The program would answer nothing more while a dialog shows that `press` has opened: click it instead.
    virtual bool isSilencedByPress(const AccessibleElement &) const { return false; }
    /// A page shows dialogs and banners in itself: whether one lies there above the element, and would get a click.
    virtual bool isCoveredAt(const AccessibleElement &, QPoint) const { return false; }
    /// LibreOffice learns where its window is only when the pointer moves over its document: until then it tells places
    /// that are a title bar off, where another button lies.
    virtual bool learnsPlacesFromPointer(const AccessibleElement &) const { return false; }
    /// As a click would. None if the program did not answer, and may still do it.
    virtual std::optional<bool> press(const AccessibleElement &) { return false; }
    virtual bool focus(const AccessibleElement &) { return false; }
    virtual bool select(const AccessibleElement &, TextRange) { return false; }
    /// Both are read back. The caret stays with the words that it stands at, and behind what is written there.
    virtual Written replace(const AccessibleElement &, TextRange, const QString &) { return Written::No; }
    virtual Written setValue(const AccessibleElement &, const QString &) { return Written::No; }

    /// By its place among the children.
    virtual std::optional<int> selectedChild(const AccessibleElement &) const { return {}; }
    virtual bool selectChild(const AccessibleElement &, int /*index*/) { return false; }
};
