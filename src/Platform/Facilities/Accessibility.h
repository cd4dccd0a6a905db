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
    bool isActive = false; ///< it is the window that has the keys
    bool isFocused = false;
    bool isSelected = false; ///< as the tab in front
    std::optional<bool> isTicked = {}; ///< of a check box, switch or radio button
    bool isModal = false; ///< a dialog that blocks its program's other windows
    bool isEditable = false;
    bool isSecure = false;
    bool isTerminal = false;
    bool isLayoutOnly = false; ///< a nameless box that only arranges its children
};

/// What a web page's element holds. Its text has an object replacement character in place of each part.
struct AccessibleContent
{
    QString text = {};
    QList<AccessibleElement> parts = {};
    QString layout = {}; ///< by the page's styles: "block", "inline", "table-cell"
    bool isNavigation = false;
};

/// A cell of a sheet, with its address: "B4".
struct AccessibleCell
{
    int row = 0;
    int column = 0;
    QString address = {};
    QString text = {};
};

struct AccessibleCells
{
    QList<AccessibleCell> cells = {};
    bool isAll = true; ///< else there may be more than were read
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

    /// The selection once that part is replaced by so many characters: the caret stays with the words that it stands
    /// at, and behind what is written there.
    TextRange selectionAfter(TextRange replaced, qsizetype length) const
    {
        const TextRange now = selection.value_or(replaced);
        if (now.location > replaced.location + replaced.length)
            return {now.location + length - replaced.length, now.length};
        return now.location + now.length < replaced.location ? now : TextRange{replaced.location + length, 0};
    }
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
    /// desktop remembers it, so call it only when controls are needed. Some programs heed it only when they start.
    virtual void switchOn() const {}
    /// Whether somebody has asked programs to show their controls, such as a screen reader. Waits for the desktop's
    /// answer.
    virtual bool isOn() const { return false; }
    /// Follows the focus if programs were asked before. Does not wait; main thread only.
    virtual void followFocusIfOn() {}
    /// One for each element, asked for together.
    virtual QList<AccessibleDetails> details(const QList<AccessibleElement> &elements) const
    {
        return QList<AccessibleDetails>(elements.size());
    }
    /// A stretch of the children: a table may have more than its program can list in time.
    virtual QList<AccessibleElement> someChildren(const AccessibleElement &, int /*first*/, int /*count*/) const
    {
        return {};
    }
    /// One for each element of a web page, asked for together.
    virtual QList<AccessibleContent> contents(const QList<AccessibleElement> &elements) const
    {
        return QList<AccessibleContent>(elements.size());
    }
    enum class Towards { Start, End };
    /// The paragraphs next to this one in its document with their texts, the nearest first, also those out of view.
    virtual QList<std::pair<AccessibleElement, QString>> paragraphsFrom(const AccessibleElement &, Towards /*side*/,
                                                                        qsizetype /*mostCharacters*/) const
    {
        return {};
    }
    /// Of a sheet: what stands in the rows on the screen, also beside it, row by row.
    virtual QList<AccessibleCell> cellsOnScreen(const AccessibleElement &) const { return {}; }
    /// Those in the first rows, and in the rows above and below as far as they hold text.
    virtual AccessibleCells cellsAround(const AccessibleElement &, const QList<AccessibleCell> & /*shown*/) const
    {
        return {};
    }
    /// Of a sheet, whose cells are too many to go through. Both count from 0.
    virtual std::optional<AccessibleElement> cell(const AccessibleElement &, int /*row*/, int /*column*/) const
    {
        return {};
    }
    virtual std::optional<AccessibleElement> focusedElement(int /*pid*/) const { return {}; }
    enum class Outermost { Left, Taken };
    /// The boxes that the element lies in, the innermost first. They end before its page or window, or with that.
    virtual QList<AccessibleElement> boxesAround(const AccessibleElement &, Outermost = Outermost::Left) const
    {
        return {};
    }
    /// Where a link leads; empty for anything else.
    virtual QString address(const AccessibleElement & /*link*/) const { return {}; }
    /// Names, ids, style classes and purposes (as "search") of an element and of those around it, within its page or
    /// window.
    virtual QStringList landmarks(const AccessibleElement &) const { return {}; }
    virtual std::optional<AccessibleText> text(const AccessibleElement &) const { return {}; }
    /// The highest value of a slider or scroll bar.
    virtual std::optional<double> highestValue(const AccessibleElement &) const { return {}; }
    /// For the page of a mail that is being written, which another process draws for the mail program: such a page
    /// doesn't say which of its paragraphs can be written in.
    virtual std::optional<AccessibleElement> paragraphAtCaret(const AccessibleElement &) const { return {}; }
    /// The selection reaches into the paragraph before or after this one.
    virtual bool isSelectionWider(const AccessibleElement &) const { return false; }

    /// The closed menus that hide a menu's item, the outermost first. `press` opens one.
    virtual QList<AccessibleElement> closedMenus(const AccessibleElement &) const { return {}; }
    /// If `press` opened a dialog, the program would answer nothing more until that is closed, or it does only for a
    /// click what the element is for: click that instead.
    virtual bool isSilencedByPress(const AccessibleElement &) const { return false; }
    /// As `AccessibleDetails::frame`, but sure.
    virtual std::optional<QRectF> placeToClick(const AccessibleElement &element) const
    {
        return details({element}).constFirst().frame;
    }
    /// Web pages show dialogs and banners within the page: whether one lies above the element there, and would get a
    /// click.
    virtual bool isCoveredAt(const AccessibleElement &, QPoint) const { return false; }
    virtual bool isOfLibreOffice(const AccessibleElement &) const { return false; }
    /// Does what a click would. None if the program did not answer, and may still do it.
    virtual std::optional<bool> press(const AccessibleElement &) { return false; }
    virtual bool focus(const AccessibleElement &) { return false; }
    virtual bool select(const AccessibleElement &, TextRange) { return false; }
    // What these two write is read back. The caret stays with the words that it stands at, and behind what is written
    // there.
    virtual Written replace(const AccessibleElement &, TextRange, const QString &) { return Written::No; }
    virtual Written setValue(const AccessibleElement &, const QString &) { return Written::No; }

    /// The index of the selected one among the children.
    virtual std::optional<int> selectedChild(const AccessibleElement &) const { return {}; }
    virtual bool selectChild(const AccessibleElement &, int /*index*/) { return false; }

    /// Only the current cell stays selected. Returns how many were marked, 0 if there was no more than that one.
    virtual int unmarkCells(const AccessibleElement &) { return 0; }
};
