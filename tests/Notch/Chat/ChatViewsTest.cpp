#include "Dictation/DictationController.h"
#include "Dictation/Talk/TalkReview.h"
#include "Island/IslandTextSizeStep.h"
#include "Notch/Chat/ChatDocument.h"

#include "App/Activity/ActivityState.h"
#include "FakeOpener.h"
#include "FakePasteboard.h"
#include "ViewStage.h"

#include <QAccessible>
#include <QQuickTextDocument>
#include <QTextBlock>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Role = OrchestratorChatMessage::Role;

namespace {

class ChatViews : public testing::Test, public ViewStage
{
protected:
    ChatState &chat = *app.chat();

    void showFeed(int height = 300) { show("ChatTranscriptFeed { width: 460 }", {{u"height"_s, height}}); }
    bool shows(const char *name) const { return find(name) && find(name)->isVisible(); }
    QString textOf(const char *name) const { return find(name) ? find(name)->property("text").toString() : QString(); }

    bool isAtEnd()
    {
        picture();
        return std::abs(centreOf("chat-bottom").y() - window.height()) <= 1;
    }

    void goToEnd()
    {
        find("chatTranscriptFeed")->forceActiveFocus();
        press(Qt::Key_End);
        ASSERT_TRUE(waitUntil([&] { return isAtEnd(); }));
    }

    /// How many lines of text the picture has beside its left edge.
    static int linesIn(const QImage &picture)
    {
        int lines = 0;
        bool wasInk = false;
        for (int y = 0; y < picture.height(); ++y) {
            bool isInk = false;
            for (int x = 20; x < 200 && !isInk; ++x)
                isInk = qGray(picture.pixel(x, y)) > 120;
            lines += isInk && !wasInk;
            wasInk = isInk;
        }
        return lines;
    }

    void stream(const QString &piece)
    {
        QList<OrchestratorChatMessage> lines = chat.orchestratorChat();
        lines.last().text += piece;
        chat.publishChat(lines);
        platform.time().advance(5ms);
    }
};

SessionTrackerSnapshot runWithStep(SessionTrackerNode::NodeStatus status)
{
    return {.project = u"brillhaven"_s,
            .task = u"Find out why the launch is slow, and mend it. "_s.repeated(6),
            .nodes = {{.id = u"root"_s, .isRoot = true},
                      {u"1"_s, u"read_file"_s, u"<i>src/main.cpp</i>\nשלום עולם\nthird"_s, status},
                      {u"2"_s, u"bash "_s.repeated(40), {}, SessionTrackerNode::NodeStatus::Error}}};
}

} // namespace

TEST_F(ChatViews, thinksUntilTheReplyHasWords)
{
    chat.setIsChatBusy(true);
    app.activity()->setStatusMessage(u"Reading files"_s);
    showFeed();
    EXPECT_TRUE(shows("emptyChatHint") && !shows("chat-busy"));

    chat.appendOrchestratorChat(Role::User, u"Why?"_s);
    EXPECT_TRUE(!shows("emptyChatHint") && shows("chat-busy"));
    EXPECT_EQ(textOf("thinkingLabel"), u"Reading files"_s);

    chat.appendOrchestratorChat(Role::Assistant, u". …"_s);
    picture();
    EXPECT_TRUE(!shows("chat-busy") && shows("thinkingLabel"));
    stream(u" because."_s);
    EXPECT_FALSE(shows("thinkingLabel"));
    EXPECT_EQ(textOf("replyText"), u". … because."_s);
}

TEST_F(ChatViews, aStreamStaysInViewAndRewritesOnlyItsLastLine)
{
    for (int line = 0; line < 30; ++line)
        chat.appendOrchestratorChat(Role::User, u"line\n"_s.repeated(1 + line % 4));
    chat.appendOrchestratorChat(Role::Assistant, u"It begins so.\n\n- first"_s);
    chat.setIsChatBusy(true);
    showFeed();
    ASSERT_TRUE(isAtEnd());
    goToEnd();

    const QTextDocument *document = find("replyText")->property("textDocument").value<QQuickTextDocument *>()->textDocument();
    int mostRewritten = 0;
    QObject context;
    QObject::connect(document, &QTextDocument::contentsChange, &context,
                     [&](int, int removed, int) { mostRewritten = std::max(mostRewritten, removed); });
    for (int line = 0; line < 30; ++line) {
        for (const QString &piece : u"\n- one more item of the long list"_s.split(u' '))
            stream(piece + u' ');
        picture();
        ASSERT_TRUE(isAtEnd()) << line;
    }
    platform.time().advance(100ms);
    EXPECT_EQ(textOf("replyText").count(u"one more item of the long list"), 30);
    EXPECT_LT(mostRewritten, 40);

    press(Qt::Key_PageUp);
    EXPECT_FALSE(isAtEnd());
    stream(u"\n- and one that comes while the user reads further up"_s);
    chat.setIsChatBusy(false);
    picture();
    EXPECT_FALSE(isAtEnd());
    chat.appendOrchestratorChat(Role::User, u"And now?"_s);
    chat.setIsChatBusy(true);
    EXPECT_TRUE(waitUntil([&] { return isAtEnd(); })) << "a new question";
}

TEST_F(ChatViews, aFullChatFollowsEachNewMessageWhilePushingOutAnOldOne)
{
    int said = 0;
    const auto say = [&] { chat.appendOrchestratorChat(Role::User, u"line %1"_s.arg(said++)); };
    while (said < 80)
        say();
    showFeed();
    for (int turn = 0; turn < 12; ++turn) {
        say();
        EXPECT_TRUE(waitUntil([&] { return isAtEnd(); })) << turn;
    }
}

TEST_F(ChatViews, aLongAnswerIsReadFromItsBeginning)
{
    chat.appendOrchestratorChat(Role::User, u"line\n"_s.repeated(30));
    chat.appendOrchestratorChat(Role::Assistant, u"It begins so."_s);
    chat.setIsChatBusy(true);
    showFeed();
    ASSERT_TRUE(waitUntil([&] { return isAtEnd(); }));
    const auto beginning = [this] { return picture(), find("replyText")->mapToScene({0, 0}).y(); };
    for (int line = 0; line < 40; ++line) {
        stream(u"\n- one more item"_s);
        ASSERT_GE(beginning(), 0) << line;
    }
    EXPECT_TRUE(waitUntil([&] { return beginning() < 60; }));
    chat.setIsChatBusy(false);
    EXPECT_GE(beginning(), 0);

    goToEnd();
    find("chatTranscriptFeed")->setHeight(200);
    window.setHeight(200);
    EXPECT_TRUE(waitUntil([&] { return isAtEnd(); })) << "who has read on stays there";
}

TEST_F(ChatViews, aHugeReplyIsShownToItsEnd)
{
    showFeed();
    chat.appendReply({.display = u"1. One of many findings\n"_s.repeated(1000), .isShownWhole = true}, {});
    picture();
    EXPECT_LT(textOf("replyText").size(), 5000) << "all at once would hold up a frame";
    platform.time().advance(1s);
    goToEnd();
    EXPECT_EQ(textOf("replyText").count(u"One of many findings"), 1000);
    savePicture(u"chat-huge"_s);

    QQuickItem *feed = find("chatTranscriptFeed");
    const double end = feed->property("contentY").toDouble();
    for (int step = 0; step <= 40; ++step) { // slowly at first, then in leaps
        feed->setProperty("contentY", end - 1.2 * step * step * step / 8);
        EXPECT_GT(linesIn(picture()), 10) << "only what is in sight is drawn: " << step;
    }
    window.setHeight(900);
    feed->setHeight(900);
    EXPECT_GT(linesIn(picture()), 40);
}

TEST_F(ChatViews, theWheelScrollsByEqualSteps)
{
    chat.publishChat({{.role = Role::Assistant, .text = u"1. One of many findings\n"_s.repeated(200)}});
    showFeed();
    const QQuickItem &feed = *find("chatTranscriptFeed");
    const auto top = [&feed] { return feed.property("contentY").toDouble(); };
    const double before = top();
    for (int notch = 1; notch <= 5; ++notch) {
        QWheelEvent turn(QPointF(50, 50), QPointF(50, 50), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(&window, &turn);
        platform.time().advance(20ms);
        EXPECT_EQ(top(), before + 72 * notch);
    }
}

TEST_F(ChatViews, noLineIsLeftOutAtTheEdgeOfTheView)
{
    chat.publishChat({{.role = Role::Assistant, .text = u"1. One of many findings\n"_s.repeated(200)}});
    show("Item { width: 460; height: 420; ChatTranscriptFeed { y: 60; width: 460; height: 300 } }");
    QQuickItem *feed = find("chatTranscriptFeed");
    platform.time().advance(1s);
    picture();
    QMetaObject::invokeMethod(feed, "leaveEnd");
    QImage before;
    for (int contentY = 1500; contentY > 1400; contentY -= 3) {
        feed->setProperty("contentY", contentY);
        const QImage now = picture().copy(0, 60, 400, 300);
        EXPECT_TRUE(before.isNull() || now.copy(0, 3, 400, 297) == before.copy(0, 0, 400, 297)) << contentY;
        before = now;
    }
}

TEST_F(ChatViews, aPastedFileIsShownLetterByLetter)
{
    QString file = u"What is <b>this</b>?\n"_s;
    for (int line = 0; line < 400; ++line)
        file += u"\tif (*a < %1)  *b = 2;\n\n"_s.arg(line);
    showFeed();
    chat.appendOrchestratorChat(Role::User, file);
    picture();
    EXPECT_LT(textOf("saidText").size(), 4000) << "all at once would hold up a frame";
    for (int batch = 0; batch < 10; ++batch)
        platform.time().advance(40ms);
    EXPECT_EQ(textOf("saidText"), file.trimmed());
}

TEST_F(ChatViews, aReplyThatGetsADigestLooksAsIfItCameWhole)
{
    QString reply;
    for (int line = 0; line < 24; ++line)
        reply += u"%1Step %2: %3see https://example.com/%2\n"_s.arg(line % 9 ? u"- "_s : u"\n"_s).arg(line).arg(u"word "_s.repeated(line));
    const QString digested = "In short, https://example.com/digest\n\n- Step 12\n\n"_L1 + reply + "The end."_L1;
    const auto links = [this] { return find("replyText")->findChild<ChatDocument *>()->links(); };
    chat.publishChat({{.role = Role::Assistant, .text = digested}});
    showFeed(1000);
    const QImage whole = picture();
    const QVariantList wantedLinks = links();

    OrchestratorChatMessage message{.role = Role::Assistant, .text = reply};
    chat.publishChat({message});
    showFeed(1000);
    message.text = digested;
    chat.publishChat({message});
    platform.time().advance(100ms);
    EXPECT_TRUE(picture() == whole);
    EXPECT_EQ(links(), wantedLinks);
}

TEST_F(ChatViews, aDraftIsWrittenOnAndTakenBack)
{
    const QString text = u"a\nb"_s;
    show("MessageField { name: 'field'; draft: ''; width: 300; height: 60 }", {{u"draft"_s, text}});
    find("field")->forceActiveFocus();
    press(Qt::Key_X);
    EXPECT_EQ(textOf("field"), text + u'x') << "a kept draft is written on at its end";
    press(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(textOf("field"), text) << "the first undo takes back what was typed";
}

TEST_F(ChatViews, aLongTableGetsItsCellsAsItIsScrolledTo)
{
    const auto cellTexts = [this] {
        picture();
        QStringList texts;
        QList<QQuickItem *> items{window.contentItem()};
        while (!items.isEmpty()) {
            const QQuickItem *item = items.takeLast();
            items << item->childItems();
            if (item->objectName() == "replyText"_L1)
                texts << item->property("text").toString();
        }
        return texts;
    };
    QString reply = u"| name | words |\n|---|---|\n"_s;
    for (int row = 0; row < 200; ++row)
        reply += u"| row %1 | %2. |\n"_s.arg(row).arg(u"word "_s.repeated(row % 13));
    showFeed();
    chat.publishChat({{.role = Role::Assistant, .text = reply}});
    goToEnd();
    EXPECT_TRUE(cellTexts().contains(u"row 199"));
    EXPECT_FALSE(cellTexts().contains(u"row 100"));
    savePicture(u"chat-long-table"_s);

    chat.setIsChatBusy(true);
    goToEnd();
    for (int row = 200; row < 220; ++row)
        stream(u"| row %1 | more |\n"_s.arg(row));
    platform.time().advance(100ms);
    EXPECT_TRUE(waitUntil([&] { return isAtEnd() && cellTexts().contains(u"row 219"); }));

    QQuickItem &feed = *find("chatTranscriptFeed");
    const double height = feed.property("contentHeight").toDouble();
    for (int page = 0; page < 30 && !cellTexts().contains(u"row 100"); ++page)
        press(Qt::Key_PageUp);
    EXPECT_TRUE(cellTexts().contains(u"row 100"));
    EXPECT_EQ(feed.property("contentHeight").toDouble(), height) << "the text would jump while it is scrolled";
}

TEST_F(ChatViews, markupStaysTextAndOnlyWebLinksOpen)
{
    auto &opener = platform.use<FakeOpener>(platform.opener);
    const QString reply = u"https://a.org/first/link <img src='x.png'> <a href='file:///etc'>b</a> &amp; jo@b.org."_s;
    chat.appendOrchestratorChat(Role::Assistant, reply);
    showFeed();
    EXPECT_EQ(textOf("replyText"), QString(reply).replace("&amp;"_L1, "&"_L1));

    for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Return})
        press(key);
    QTest::mouseClick(&window, Qt::LeftButton, {}, find("replyText")->mapToScene({40, 7}).toPoint());
    EXPECT_EQ(opener.opened, (QList{QUrl(u"mailto:jo@b.org"_s), QUrl(u"https://a.org/first/link"_s)}));
}

TEST_F(ChatViews, whatIsCopiedIsWhatTheBrainWrote)
{
    auto &pasteboard = platform.use<FakePasteboard>(platform.pasteboard);
    const QString reply = u"Dear Anna,\n\nso:\n\n1. a\n   - b\n   - שלום `f()` 1️⃣\n2. c\n\n> d\n> e\n\n```\n\tf\n\n\tget(\"https://a.org/{id}/ü\")\n```\n\n"
                          "| name | port |\n| --- | --- |\n| a\\|b | `80` |\n\nYours"_s;
    chat.appendOrchestratorChat(Role::Assistant, reply);
    showFeed(600);
    QTest::mouseClick(&window, Qt::LeftButton, {}, find("replyText")->mapToScene({40, 7}).toPoint());
    press(Qt::Key_A, Qt::ControlModifier);
    press(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(pasteboard.text, QString(reply).replace("`f()`"_L1, "f()"_L1).replace("`80`"_L1, "80"_L1));
    EXPECT_TRUE(textOf("replyText").contains(u"\u2066f()\u2069")) << "or its brackets stand on the wrong side";

    QTest::mouseDClick(&window, Qt::LeftButton, {}, find("replyText")->mapToScene({15, 7}).toPoint());
    press(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(pasteboard.text, u"Dear"_s);

    QMetaObject::invokeMethod(find("replyText"), "select", Q_ARG(int, 0), Q_ARG(int, 11)); // as three clicks do
    press(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(pasteboard.text, u"Dear Anna,"_s) << "A command would run as it is pasted";
    EXPECT_EQ(find("replyText")->property("selectedText"), u"Dear Anna,"_s) << "so would it with the middle button";
}

TEST_F(ChatViews, theMenuCopiesTheCodeBeneathIt)
{
    auto &pasteboard = platform.use<FakePasteboard>(platform.pasteboard);
    chat.appendOrchestratorChat(Role::Assistant, u"So:\n\n```py\nfor a in b:\n    print(a)\n```\n\nOr not."_s);
    showFeed();
    const auto copyAt = [&](double y) {
        QTest::mouseClick(&window, Qt::RightButton, {}, find("replyText")->mapToScene({40, y}).toPoint());
        press(Qt::Key_Down);
        press(Qt::Key_Return);
        return pasteboard.text;
    };
    EXPECT_EQ(copyAt(45), u"for a in b:\n    print(a)"_s);
    EXPECT_EQ(copyAt(5), u"So:\n\n```py\nfor a in b:\n    print(a)\n```\n\nOr not."_s);
}

TEST_F(ChatViews, theArrowKeysReadItMessageByMessage)
{
    chat.publishChat({{.role = Role::User, .text = u"Why?"_s},
                      {.role = Role::Assistant, .text = u"**Because** of the light.\n"_s + u"line\n"_s.repeated(60)},
                      {.role = Role::System, .text = u"Stopped."_s}});
    show("Column { CapsuleButton { text: 'before' } ChatTranscriptFeed { width: 460; height: 300 } }");
    find("chatTranscriptFeed")->forceActiveFocus();
    const auto heard = [this] { return QAccessible::queryAccessibleInterface(window.activeFocusItem())->text(QAccessible::Name); };
    press(Qt::Key_Up);
    EXPECT_EQ(heard(), u"System: Stopped."_s);
    press(Qt::Key_Up);
    EXPECT_TRUE(heard().startsWith("Ilvane: Because of the light."_L1)) << heard().toStdString();
    for (int part = 0; part < 9 && !heard().startsWith("You"_L1); ++part)
        press(Qt::Key_Up);
    EXPECT_EQ(heard(), u"You: Why?"_s);
    press(Qt::Key_Backtab);
    EXPECT_EQ(heard(), u"before"_s);
}

TEST_F(ChatViews, theLineUnderReviewIsEditedInPlace)
{
    DictationController &dictation = DictationController::shared();
    chat.appendOrchestratorChat(Role::User, u"…"_s, {}, ChatTurnOrigin::LocalVoice);
    showFeed();
    auto reviewed = dictation.review().requestTalkApproval(u"h"_s, {});
    EXPECT_EQ(textOf("talkConfirmEditor"), u"h"_s);

    press(Qt::Key_Backspace);
    press(Qt::Key_Return);
    EXPECT_TRUE(shows("talkConfirmEditor"));
    press(Qt::Key_O);
    press(Qt::Key_K);
    EXPECT_EQ(dictation.approvalDraft(), u"ok"_s);
    press(Qt::Key_Return);
    EXPECT_FALSE(dictation.isAwaitingApproval() || shows("talkConfirmEditor"));
    EXPECT_EQ(wait(std::move(reviewed)), u"ok"_s);
}

TEST_F(ChatViews, theRunIsLiveWhileAStepRuns)
{
    app.delegation()->setSessionTracker(runWithStep(SessionTrackerNode::NodeStatus::Running));
    const QQuickItem &panel = show("OrchestratorRunPanel { width: 460 }");
    EXPECT_EQ(textOf("runTitle"), u"Ilvane run · live"_s);
    app.delegation()->setSessionTracker(runWithStep(SessionTrackerNode::NodeStatus::Processing));
    EXPECT_EQ(textOf("runTitle"), u"Ilvane run · activity"_s);
    click("dismissRun");
    EXPECT_FALSE(app.delegation()->sessionTracker());
    EXPECT_TRUE(waitUntil([&] { return !panel.isVisible(); }));
}

TEST_F(ChatViews, everyKindOfContentInEveryLook)
{
    QImage screenshot(900, 200, QImage::Format_RGB32);
    screenshot.fill(Qt::darkCyan);
    const QString path = platform.folders.home + u"/shot #1 100%.png"_s;
    ASSERT_TRUE(screenshot.save(path));
    chat.publishChat({
        {.role = Role::User, .text = u"What <b>changed</b>? 👩🏽‍💻 "_s.repeated(4), .imagePaths = {u"/gone/old.png"_s, path}},
        {.role = Role::Assistant,
         .text = u"The build is **green** again ✅ and [the log](https://example.com/log) tells why.\n"
                 u"## Next steps\n9. Read the `diff` once more, slowly, and then once more from its end to its start\n"
                 u"10. שלום עולם, abc!\n\n- A bullet\n- Another\n\nمرحبا بالعالم، هذا نص طويل.\n"
                 u"| File | Lines |\n|---|---|\n| src/a/long/name/that/has/to/wrap.cpp | 12 | more |\n| b.h |\n| c.h | www.a.org |\n"
                 u"| d.h | 4 |\n```cpp\nint main(int argc, char **argv)\n{\n    return *argv[0];\n}\n```\nthis | that"_s},
        {.role = Role::System, .text = u"Tool approval set to Strict."_s},
    });
    chat.setIsChatBusy(true);
    app.delegation()->setSessionTracker(runWithStep(SessionTrackerNode::NodeStatus::Running));
    show("Column { OrchestratorRunPanel { width: 460 } ChatTranscriptFeed { width: 460; height: 1050 } }");
    EXPECT_TRUE(waitUntil([&] { return shows("missingImage"); }));

    for (const IslandTheme theme : {IslandTheme::Charcoal, IslandTheme::MacGlass}) {
        for (const IslandTextSizeStep &step : IslandTextSizeStep::allCases) {
            app.presentation()->setIslandTheme(theme);
            app.presentation()->setUiTextScale(step.scale);
            savePicture(u"chat-%1-%2"_s.arg(rawValue(theme), step.rawValue));
        }
    }
}
