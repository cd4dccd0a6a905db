#pragma once

#include "Platform/Facilities/Accessibility.h"
#include "Platform/Facilities/Pasteboard.h"

#include "FakeApplications.h"
#include "FakeKeys.h"
#include "FakeProcesses.h"
#include "FakeWindows.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QCoreApplication>
#include <QThread>
#include <QThreadPool>

#include <deque>
#include <mutex>

/// The controls of one program. The first is the program itself.
class FakeControls : public Accessibility
{
public:
    struct Control
    {
        AccessibleDetails details;
        QList<AccessibleElement> children = {};
        std::optional<TextRange> selection = {};
        std::function<std::optional<bool>()> onPress = {};
        QList<AccessibleElement> menus = {}; ///< the closed menus that hide it
        bool isSilencing = false;
        bool isCovered = false;
        bool passesTextOn = false; ///< and keeps none
        QString layout = {}; ///< in a web page
        bool isNavigation = false;
    };
    std::deque<Control> all{{{.role = QStringLiteral("AXApplication")}}};
    std::optional<AccessibleElement> focused;
    bool isOffice = false;
    bool takesFocus = false; ///< when it is asked to, without a click
    QStringList marks;
    bool isSelectionWide = false;
    std::optional<Written> replacing, setting; ///< if set, the answer of a write that is not made

    AccessibleElement add(const AccessibleDetails &details, const AccessibleElement &parent = {})
    {
        all.push_back({details});
        at(parent).details.childCount++;
        return at(parent).children.emplace_back(AccessibleElement{{}, QString::number(all.size() - 1)});
    }
    Control &at(const AccessibleElement &element) { return all[element.path.toUInt()]; }
    const Control &at(const AccessibleElement &element) const { return all[element.path.toUInt()]; }
    bool isCaretAtEnd(const AccessibleElement &element)
    {
        const std::scoped_lock change(m_change);
        return at(element).selection == TextRange{at(element).details.value.size(), 0};
    }
    void insert(const AccessibleElement &element, const QString &text)
    {
        const std::scoped_lock change(m_change);
        if (at(element).passesTextOn)
            return;
        QString &value = at(element).details.value;
        const TextRange range = at(element).selection.value_or(TextRange{value.size(), 0});
        value.replace(range.location, range.length, text);
        if (at(element).selection)
            at(element).selection = TextRange{range.location + text.size(), 0};
    }

    std::optional<AccessibleElement> application(int) const override { return AccessibleElement(); }
    QList<AccessibleElement> children(const AccessibleElement &element) const override { return at(element).children; }
    QList<AccessibleElement> someChildren(const AccessibleElement &element, int first, int count) const override
    {
        return children(element).mid(first, count);
    }
    QList<AccessibleDetails> details(const QList<AccessibleElement> &elements) const override
    {
        QList<AccessibleDetails> found;
        for (const AccessibleElement &element : elements)
            found << at(element).details;
        return found;
    }
    QList<AccessibleContent> contents(const QList<AccessibleElement> &elements) const override
    {
        QList<AccessibleContent> found;
        for (const AccessibleElement &element : elements)
            found.append({at(element).details.value, at(element).children, at(element).layout, at(element).isNavigation});
        return found;
    }
    std::optional<AccessibleElement> cell(const AccessibleElement &sheet, int row, int column) const override
    {
        const QString address = QChar(u'A' + column) + QString::number(row + 1);
        const auto found = std::ranges::find(at(sheet).children, address, [this](const AccessibleElement &each) { return at(each).details.title; });
        return found == at(sheet).children.end() ? std::nullopt : std::optional(*found);
    }
    QList<std::pair<AccessibleElement, QString>> paragraphsFrom(const AccessibleElement &paragraph, Towards side, qsizetype) const override
    {
        QList<std::pair<AccessibleElement, QString>> found;
        for (int place = paragraph.path.toInt(), step = side == Towards::End ? 1 : -1; (place += step) < int(all.size()) && all[place].details.roleDescription == QLatin1String("paragraph");)
            found.emplace_back(AccessibleElement{{}, QString::number(place)}, all[place].details.value);
        return found;
    }
    QList<AccessibleCell> cellsOnScreen(const AccessibleElement &sheet) const override { return cells(sheet, true); }
    AccessibleCells cellsAround(const AccessibleElement &sheet, const QList<AccessibleCell> &) const override { return {cells(sheet, false)}; }
    QString name(const AccessibleElement &element) const override { return at(element).details.title; }
    QString role(const AccessibleElement &element) const override { return at(element).details.roleDescription; }
    std::optional<AccessibleElement> focusedElement(int) const override { return focused; }
    QList<AccessibleElement> boxesAround(const AccessibleElement &element, Outermost outermost) const override
    {
        const auto parent = std::ranges::find_if(all, [&](const Control &box) { return box.children.contains(element); });
        const qsizetype place = parent - all.begin();
        const qsizetype last = outermost == Outermost::Taken ? 1 : 2; // after the program and its window
        if (place >= qsizetype(all.size()) || place < last)
            return {};
        const AccessibleElement box{{}, QString::number(place)};
        if (at(box).details.url)
            return outermost == Outermost::Taken ? QList{box} : QList<AccessibleElement>();
        return QList{box} + boxesAround(box, outermost);
    }
    QString address(const AccessibleElement &link) const override { return at(link).details.value; }
    QStringList landmarks(const AccessibleElement &) const override { return marks; }
    std::optional<AccessibleText> text(const AccessibleElement &element) const override
    {
        const std::scoped_lock change(m_change);
        return AccessibleText{at(element).details.value, at(element).selection};
    }
    std::optional<AccessibleElement> paragraphAtCaret(const AccessibleElement &page) const override
    {
        for (const AccessibleElement &paragraph : at(page).children) {
            if (at(paragraph).selection)
                return paragraph;
        }
        return {};
    }
    bool isSelectionWider(const AccessibleElement &) const override { return isSelectionWide; }
    QList<AccessibleElement> closedMenus(const AccessibleElement &element) const override
    {
        return at(element).details.isShowing ? QList<AccessibleElement>() : at(element).menus;
    }
    bool isCoveredAt(const AccessibleElement &element, QPoint) const override { return at(element).isCovered; }
    bool isOfLibreOffice(const AccessibleElement &) const override { return isOffice; }
    bool isSilencedByPress(const AccessibleElement &element) const override { return at(element).isSilencing; }
    std::optional<bool> press(const AccessibleElement &element) override
    {
        return at(element).onPress ? at(element).onPress() : false;
    }
    bool focus(const AccessibleElement &element) override
    {
        if (takesFocus && !(focused && at(element).children.contains(*focused)))
            focused = element;
        at(element).details.isShowing |= takesFocus; // a page scrolls to it
        return takesFocus;
    }
    Written replace(const AccessibleElement &element, TextRange range, const QString &text) override
    {
        QString &value = at(element).details.value;
        auto &selection = at(element).selection;
        if (!replacing && selection)
            selection = AccessibleText{value, selection}.selectionAfter(range, text.size());
        if (!replacing)
            value.replace(range.location, range.length, text);
        return replacing.value_or(Written::Yes);
    }
    bool select(const AccessibleElement &element, TextRange range) override
    {
        const std::scoped_lock change(m_change);
        at(element).selection = range;
        return true;
    }
    Written setValue(const AccessibleElement &element, const QString &value) override
    {
        if (!setting)
            at(element).details.value = value;
        return setting.value_or(Written::Yes);
    }

private:
    QList<AccessibleCell> cells(const AccessibleElement &sheet, bool areShowing) const
    {
        QList<AccessibleCell> cells;
        for (const AccessibleElement &cell : at(sheet).children) {
            const AccessibleDetails &details = at(cell).details;
            if (details.isShowing == areShowing)
                cells.append({details.title.mid(1).toInt() - 1, details.title.front().unicode() - 'A', details.title, details.value});
        }
        return cells;
    }

    mutable std::mutex m_change; // a text is looked for while it is pasted
};

/// Writes down what is posted: "^a", "click", "paste", "return".
class PostedKeys : public FakeKeys
{
public:
    using FakeKeys::FakeKeys;

    QStringList posted;
    bool isAllowed = true;
    std::function<void(const QString &)> onPosted = [](const QString &) {};
    QPoint pointer;
    std::function<void(QPoint)> onMoved = [](QPoint) {};

    bool postChord(const QList<KeyCode> &chord) override
    {
        constexpr KeyCode pasteKey = 399;
        return note(chord == QList{pasteKey} ? u"paste key" : chord.size() == 1 ? u"return" : u"paste");
    }
    bool postChordTo(quint32, const QList<KeyCode> &chord) override { return postChord(chord); }
    bool postCharacter(char32_t character, const QList<KeyCode> &modifiers, quint32 = 0) override
    {
        return note(QString(modifiers.size(), u'^').append(QString::fromUcs4(&character, 1)));
    }
    bool movePointer(QPoint to) override
    {
        if (isAllowed)
            onMoved(pointer = to);
        return isAllowed;
    }
    bool postLeftButton(bool isDown) override { return isDown || note(u"click"); }

private:
    bool note(QStringView what)
    {
        if (isAllowed)
            onPosted(posted.emplace_back(what.toString()));
        return isAllowed;
    }
};

/// What is lent lands in the focused control.
class LendingPasteboard : public Pasteboard
{
public:
    explicit LendingPasteboard(FakeControls &controls) : m_controls(controls) {}

    QString text, lent, selected;
    QList<Board> lentOn;
    bool isFetched = true;
    std::optional<bool> isCaretBack; ///< if set, whether it came back while the text was still lent

    void setText(const QString &copied) override { text = copied; }
    bool write(const QList<Item> &items, Board) override
    {
        text = QString::fromUtf8(items.constFirst().representations.constFirst().data);
        return true;
    }
    std::optional<QList<Item>> items(Board board) const override
    {
        return QList{Item{{{QStringLiteral("text/plain"), (board == Board::Selection ? selected : text).toUtf8()}}}};
    }
    bool lend(const QString &shown, const QList<Board> &boards, quint32, const std::function<bool()> &askForPaste, const std::stop_token &) override
    {
        lent = shown;
        lentOn = boards;
        if (!askForPaste() || !isFetched)
            return false;
        if (m_controls.focused)
            m_controls.insert(*m_controls.focused, lent);
        for (int tries = 0; isCaretBack == false && tries < 500; ++tries) {
            QThread::msleep(10);
            isCaretBack = m_controls.isCaretAtEnd(*m_controls.focused);
        }
        return true;
    }

private:
    FakeControls &m_controls;
};

/// A desktop with one other application, which is in front.
struct ControlledDesk
{
    static constexpr int pid = 4'999'999;

    explicit ControlledDesk(const QString &identifier = {})
    {
        applications.front = {pid, identifier, QStringLiteral("Seed"), {}, {}};
        applications.applications = {*applications.front};
        processes.running[pid] = {};
        windows.windows = {{7, pid, {}, QStringLiteral("main.cpp - lantern"), {}}};
        windows.activeWindow = 7;
    }

    /// Time passes only while no other thread works.
    template<typename T>
    T finish(QCoro::Task<T> task)
    {
        std::optional<T> result;
        task.then([&result](T value) { result = std::move(value); });
        for (int step = 0; step < 10'000 && !result; ++step) {
            QThreadPool::globalInstance()->waitForDone();
            QCoreApplication::processEvents();
            QThreadPool::globalInstance()->waitForDone();
            platform.time().advance(std::chrono::milliseconds(2));
        }
        return std::move(result).value();
    }

    TestPlatform platform;
    FakeControls &controls = platform.use<FakeControls>(platform.accessibility);
    PostedKeys &keys = platform.use<PostedKeys>(platform.keys, platform.time());
    LendingPasteboard &pasteboard = platform.use<LendingPasteboard>(platform.pasteboard, controls);
    FakeApplications &applications = platform.use<FakeApplications>(platform.applications);
    FakeProcesses &processes = platform.use<FakeProcesses>(platform.processes);
    FakeWindows &windows = platform.use<FakeWindows>(platform.windows);
};
