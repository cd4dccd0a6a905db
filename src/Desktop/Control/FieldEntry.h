#pragma once

#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Control/DesktopGuard.h"
#include "Platform/Result.h"

#include <stop_token>

/// Puts a text into a field of another program, or makes a choice in its list.
namespace FieldEntry {

inline constexpr DesktopGuard guard{
    .action = u"mac_set_field", .trustRecovery = u"Enable Accessibility", .sensitiveRecovery = u"Switch apps."};

/// Returns the way that the field allowed: "ax_set_value" or "click_type". The search of a page begins at once. A long
/// text is not replaced by a short one, as the user may miss it.
[[nodiscard]] QCoro::Task<Result<QString, MacActionResult>> write(DesktopAXService::Match field, QString value,
                                                                  QString app, std::stop_token stop);

/// The office's pages, sheets and slides in these windows. Asks their program, so never on the main thread.
QList<AccessibleElement> documentsIn(QList<AccessibleElement> windows);
/// With the quotes, dashes and blanks of a keyboard, where offices and pages set others.
QString withPlainMarks(QString text);
/// The field, or the one of its paragraphs that has the caret.
AccessibleElement paragraphAtCaret(const AccessibleElement &field);
/// What stands in a field, with the paragraphs of a mail. Asks its program, so never on the main thread.
QString wholeText(const AccessibleElement &field);
/// What stands in a field, on one line; nothing of a password.
[[nodiscard]] QCoro::Task<QString> textIn(DesktopAXService::Match field);
/// Whether that text of the field is another than a brain has put there.
[[nodiscard]] QCoro::Task<bool> isUsersText(DesktopAXService::Match field, QString text);

/// A brain has read these texts. It sends a text back whole, so what the user has written there since would be gone.
void noteRead(const QList<std::pair<AccessibleElement, QString>> &texts);
/// The refusal if the user has written there since.
MacActionResult refusalAsChanged(const DesktopAXService::Match &field);
/// Whether other lines stand there than a brain has read or written.
bool haveChanged(const AccessibleElement &field, const QString &lines);
/// Whether a brain has put that text into any field, from which "Fill Down" may have taken it.
bool hasEntered(const QString &text);
/// Where the user is in the sheet of this cell, such as "G9"; empty if he is there, or unknown.
QString usersCellBeside(const AccessibleElement &cell);

/// Where the user's next words go in a program: a sheet's cell, or a field with its caret.
struct UsersPlace
{
    AccessibleElement element, paragraph;
    std::optional<TextRange> selection;
    QString begun = {}; ///< in a cell
};
/// For work in a window of LibreOffice while he writes in another one of it: that would get what is typed here, and this one
/// his next word. In a pause of his; from then on his keys wait until `returnToUsersDocument`. False if he stays in a formula.
[[nodiscard]] QCoro::Task<bool> leaveUsersDocument(DesktopAXService::Match control, std::stop_token stop);
/// Opens his cell again if he has begun to write in it: his next letter would replace that.
[[nodiscard]] QCoro::Task<> returnToUsersDocument();
/// Ends once he has left the cell in which he writes, or after a while. A document that opens beside his ends it, and his next
/// letter would replace what he has begun.
[[nodiscard]] QCoro::Task<> untilUsersCellEnds(std::stop_token stop);
/// For a press in the window that he writes in. His keys wait until `returnToUsersField`. None if he is in no text.
[[nodiscard]] QCoro::Task<std::optional<UsersPlace>> leaveUsersField(DesktopAXService::Match control);
/// A box that is ticked keeps the focus: his next blank would clear it again.
[[nodiscard]] QCoro::Task<> returnToUsersField(std::optional<UsersPlace> his, DesktopAXService::Match pressed);

/// Where the user writes in a sheet.
struct UsersCell
{
    AccessibleElement sheet;
    QString address; ///< such as "G9"
    int row = 0, column = 0;
    QString text;
    QStringList around; ///< by which it is found again
    bool isOpen = false; ///< he has begun to write in it
};
/// "A1:G1", of which that is the first.
[[nodiscard]] QCoro::Task<bool> selectCells(DesktopAXService::Match first, QString cells, std::stop_token stop);
using Size = std::pair<int, int>; ///< so many rows and columns
/// For work at another cell of his sheet: in a pause of his. From then on his keys wait until `returnToUsersCell`. None if he
/// is in that very cell.
[[nodiscard]] QCoro::Task<std::optional<UsersCell>> leaveUsersCell(DesktopAXService::Match cell, std::stop_token stop);
/// Finds it also if so many rows above it, or columns, were put in or deleted.
[[nodiscard]] QCoro::Task<> returnToUsersCell(std::optional<UsersCell> his, DesktopAXService::Match from, Size moved,
                                              std::stop_token stop);

} // namespace FieldEntry
