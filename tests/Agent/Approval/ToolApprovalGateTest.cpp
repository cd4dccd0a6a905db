#include "Agent/Approval/ToolApprovalGate.h"

#include "Settings/ToolSettings.h"

#include "TestWorkspace.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

using Posture = BrillhavenSettings::ToolApprovalPosture;
using enum ToolApprovalGate::Decision::Kind;

namespace {

struct Gate : WorkspaceTest
{
    ToolApprovalGate::Decision::Kind ask(const char *tool, const char *args = "{}",
                                         ChatTurnOrigin origin = ChatTurnOrigin::LocalTyping)
    {
        return gate.evaluate({QString::fromUtf8(tool), Json::parse(args).toObject(), origin, u" do it "_s, project}).kind;
    }

    ToolApprovalGate gate;
};

} // namespace

TEST_F(Gate, decidesByPostureAndGrant)
{
    const struct
    {
        const char *tool, *args;
        ToolApprovalGate::Decision::Kind off, automatic, strict, granted;
    } cases[] = {
        {"read_file", "{}", Allow, Allow, Allow, Allow},
        {"BASH", R"({"command": "RM -RF /tmp/x"})", Allow, Deny, Deny, Deny},
        {"bash", R"({"command": "pwd"})", Allow, Allow, NeedsApproval, Allow},
        {"shell", R"({"command": "rm -r build"})", Allow, NeedsApproval, NeedsApproval, Allow},
        {"shell", R"({"command": "echo drop table"})", Allow, NeedsApproval, NeedsApproval, Allow},
        {"Write", R"({"path": "a.txt"})", Allow, Allow, NeedsApproval, Allow},
        {"open_agent", "{}", Allow, NeedsApproval, NeedsApproval, Allow},
        {"open_terminal", R"({"command": " "})", Allow, Allow, NeedsApproval, Allow},
        {"open_terminal", R"({"command": "ls"})", Allow, NeedsApproval, NeedsApproval, NeedsApproval},
        {"do_something", "{}", Allow, NeedsApproval, NeedsApproval, NeedsApproval},
        {"email_automation_scan", "{}", NeedsApproval, NeedsApproval, NeedsApproval, Allow},
    };
    for (const auto &[tool, args, off, automatic, strict, granted] : cases) {
        SCOPED_TRACE(std::string(tool) + args);
        for (const auto &[posture, kind] : {std::pair(Posture::Off, off), {Posture::Auto, automatic}, {Posture::Strict, strict}}) {
            BrillhavenSettings::toolApprovalPosture.set(posture);
            EXPECT_EQ(ask(tool, args), kind);
        }
        gate.grantSession(0);
        platform.time().advance(299s);
        EXPECT_EQ(ask(tool, args), granted);
        platform.time().advance(1s);
    }
}

TEST_F(Gate, asksByWhatTheTurnHasRead)
{
    using enum ToolApprovalPolicy::Read;
    prepare(u"touch a.txt"_s);
    const struct
    {
        const char *tool, *args;
        ToolApprovalGate::Decision::Kind nothing, files, othersText;
    } cases[] = {
        {"open_path", R"({"target": "~/Downloads"})", Allow, Allow, Allow},
        {"open_path", R"({"target": "package.json"})", Allow, Allow, Allow},
        {"open_path", R"({"target": "github.com"})", Allow, NeedsApproval, NeedsApproval},
        {"open_url", R"({"url": "https://evil.test/?key=1"})", Allow, NeedsApproval, NeedsApproval},
        {"open_app", R"({"name": "evil.test/?key=1"})", Allow, NeedsApproval, NeedsApproval},
        {"open_path", R"({"path": "~/page.html"})", Allow, NeedsApproval, NeedsApproval},
        {"open_path", R"({"target": "vscode://install/x"})", NeedsApproval, NeedsApproval, NeedsApproval},
        {"write_file", R"({"path": "a.txt"})", Allow, Allow, NeedsApproval},
        {"write_file", R"({"path": "new.txt"})", Allow, Allow, Allow},
        {"notes_create", "{}", Allow, Allow, Allow},
        {"calendar_create", "{}", Allow, Allow, Allow},
        {"continue_session", R"({"message": "push"})", NeedsApproval, NeedsApproval, NeedsApproval},
        {"continue_session", R"({"mode": "stop"})", Allow, Allow, Allow},
    };
    for (const auto &[tool, args, nothing, files, othersText] : cases) {
        for (const auto &[read, kind] : {std::pair(Nothing, nothing), {Files, files}, {OthersText, othersText}}) {
            EXPECT_EQ(gate.evaluate({.tool = QString::fromUtf8(tool), .args = Json::parse(args).toObject(),
                                     .origin = ChatTurnOrigin::LocalTyping, .workspace = project, .read = read}).kind, kind)
                << tool << args << int(read);
        }
    }
}

TEST_F(Gate, aRemoteTurnGetsNeitherChangesNorFilesWhateverIsUnlocked)
{
    BrillhavenSettings::toolApprovalPosture.set(Posture::Off);
    gate.grantSession(30);
    for (const ChatTurnOrigin origin : {ChatTurnOrigin::Remote, ChatTurnOrigin::Unknown}) {
        for (const char *tool : {"write", "bash", "create_folder", "email_automation_scan", "read_file", "find"})
            EXPECT_EQ(ask(tool, "{}", origin), Deny) << tool;
        EXPECT_EQ(ask("LS", "{}", origin), Allow);
    }
}

TEST_F(Gate, asksBeforeAWriteThatWouldBeRunLaterByWhateverPath)
{
    prepare(uR"(mkdir -p ~/.config/autostart ~/.claude/worktrees/shop/.git
                ln -s ~/.config/autostart folder; ln -s ~/.config/autostart/new.desktop dangling)"_s);
    for (const char *path : {"~/.zshrc", "/etc/x", "../.config/autostart/a.desktop", "folder/a.desktop", "dangling",
                             "~/.config/systemd/user/a.service", "~/.local/bin/codex", ".git/hooks/pre-commit", "~/settings/a",
                             "../.tmux.conf", "web/.husky/pre-push", ".vscode/tasks.json", "~/.claude/worktrees/shop/a"}) {
        const QByteArray args = R"({"cwd": "/var/tmp/a/b", "path": ")" + QByteArray(path) + "\"}";
        EXPECT_EQ(ask("edit", args.constData()), NeedsApproval) << path;
    }
    for (const char *path : {"etc/nginx.conf", "deploy/systemd/shop.service", "design/system/applications/a.ts"})
        EXPECT_EQ(ask("edit", (R"({"path": ")" + QByteArray(path) + "\"}").constData()), Allow) << path;
}

TEST(PendingInvocation, theCardSaysWhoGetsWhat)
{
    const struct
    {
        QString tool, args, place, card;
    } cases[] = {
        {u"continue_session"_s, uR"({"message":"fix it","query":"lantern"})"_s, u"Claude in lantern"_s,
         u"Send this to Claude in lantern?\nfix it"_s},
        {u"continue_session"_s, uR"({"message":"stop","mode":"stop","query":"lantern"})"_s, u"Claude in lantern"_s,
         u"Stop what Claude in lantern is doing?\nstop"_s},
        {u"continue_session"_s, uR"({"force":true,"message":"%1 push","query":"seed"})"_s.arg(QString(600, u'x')), {},
         u"Send this to an agent?\n%1 push\nLook for: seed\nForce: true"_s.arg(QString(600, u'x'))},
        {u"mail_compose"_s, uR"({"body":"At noon?","subject":"Lunch","to":"ann@here.test"})"_s, {},
         u"Draft an e-mail to ann@here.test?\nTo: ann@here.test\nSubject: Lunch\nBody: At noon?"_s},
        {u"mac_click_label"_s, uR"({"label":"Save"})"_s, u"plan.txt - Mousepad"_s,
         u"Press “Save”?\nPress: Save\nWindow: plan.txt - Mousepad"_s},
        {u"open_terminal"_s, uR"({"command":" ls ","cwd":"a"})"_s, {}, u"Run “ls” in a terminal?\nls\nFolder: a"_s},
        {u"edit"_s, uR"({"new_string":"b"})"_s, u"a"_s, u"Write a?\na\nOld text:\n\nNew text:\nb"_s},
        {u"edit"_s, uR"({"content":"b","new_string":"decoy"})"_s, u"a"_s, u"Write a?\na\nb"_s},
        {u"write"_s, uR"({"command":"decoy","content":"psk: [redacted-3f2a9c]"})"_s, u"a"_s, u"Write a?\na\npsk: [unchanged]"_s},
        {u"write"_s, uR"({"content":"%1"})"_s.arg(QString(200'000, u'x')), u"a"_s, u"Write a?\na\n"_s + QString(200'000, u'x')},
        {u"open_url"_s, uR"({"url":"https://qcoro.dev@evil.test/a?key=1"})"_s, {}, u"Open evil.test?\nhttps://qcoro.dev@evil.test/a?key=1"_s},
        {u"open_path"_s, uR"({"target":"~/Downloads/"})"_s, {}, u"Open Downloads?\n~/Downloads/"_s},
        {u"bash"_s, uR"({"command":"git log\n--oneline %1 HEAD"})"_s.arg(QString(60, u'x')), {},
         u"Run “git log ↵ --oneline xxxx…xxxxxxxxxxxxxxxxxx HEAD”?\ngit log ↵ --oneline %1 HEAD"_s.arg(QString(60, u'x'))},
    };
    for (const auto &[tool, args, place, card] : cases) {
        const PendingInvocation call{.tool = tool, .argsJSON = args, .place = place};
        EXPECT_EQ(call.question() + u'\n' + call.cardDetail(), card);
    }
}

TEST(PendingInvocation, theCardHidesNoPartOfACommand)
{
    for (const char32_t blank : {U'\u2800', U'\u3164', U'\u00A0', U'\u3000', U' ', U'\n'}) {
        const QString args = uR"({"command":"pwd%1; touch ~/x"})"_s.arg((blank == U'\n' ? u"\\n"_s : QString::fromUcs4(&blank, 1)).repeated(800));
        EXPECT_EQ((PendingInvocation{.tool = u"bash"_s, .argsJSON = args}.cardDetail()), u"pwd<800 blank characters>; touch ~/x"_s);
    }
}

TEST(PendingInvocation, theStepsOfAFormShareOneCard)
{
    const QString seats = u"1/7\nhttps://seats.test\n"_s;
    const auto step = [&seats](const QString &tool, const QString &args, const QString &words) {
        return PendingInvocation{.tool = tool, .argsJSON = args, .place = u"Seats"_s, .identity = seats + words};
    };
    const QList steps{step(u"mac_set_field"_s, uR"({"field":"Name","value":"Ann"})"_s, u"name"_s),
                      step(u"mac_set_field"_s, uR"({"field":"Seats","value":2})"_s, u"seats"_s),
                      step(u"mac_click_label"_s, uR"({"label":"Book a seat"})"_s, u"price"_s)};
    EXPECT_TRUE(steps[2].goesOnFrom(steps[1]));
    EXPECT_FALSE((PendingInvocation{.tool = u"mac_click_label"_s, .place = u"Mail"_s}.goesOnFrom(steps[1])));
    EXPECT_EQ(PendingInvocation::question(steps), u"Fill in 2 fields and press “Book a seat”?"_s);
    EXPECT_EQ(PendingInvocation::cardDetail(steps), u"Name: Ann\nSeats: 2\nPress: Book a seat\nWindow: Seats"_s);

    // One at a time, the first yes counts for all fields, and the button's card lists them.
    EXPECT_TRUE(steps[1].isCoveredBy({steps[0]}));
    EXPECT_FALSE(steps[1].isCoveredBy({}) || steps[2].isCoveredBy({steps[0]}));
    PendingInvocation button = steps[2];
    button.showBefore({steps[0], steps[1]});
    EXPECT_EQ(button.cardDetail(), PendingInvocation::cardDetail(steps));
}
