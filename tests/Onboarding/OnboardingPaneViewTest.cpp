#include "App/Onboarding/OnboardingCoordinator.h"
#include "Onboarding/OnboardingWindowController.h"

#include "BackgroundWork.h"
#include "ViewStage.h"

#include <QAccessible>
#include <QGuiApplication>

using namespace Qt::StringLiterals;
using Step = OnboardingStep;

struct OnboardingPaneViewTest : testing::Test, ViewStage
{
    OnboardingPaneViewTest()
    {
        onboarding.start(Force::Yes, OnboardingCoordinator::Path::Full);
        finishBackgroundWork(app);
        onboarding.setDetected(OnboardingNeighbor::detect({}, {u"Wispr Flow"_s, u"appledictation"_s, u"kitty"_s}));
    }
    ~OnboardingPaneViewTest() override { finishBackgroundWork(app); }

    void showStep(Step step)
    {
        onboarding.setStep(step);
        finishBackgroundWork(app);
        picture();
    }

    OnboardingCoordinator &onboarding = OnboardingCoordinator::shared();
};

TEST_F(OnboardingPaneViewTest, drawsEveryStepInTheSmallestWindow)
{
    show("OnboardingPaneView { width: 780; height: 600 }");
    for (const Step step : Cases::all<Step>()) {
        showStep(step);
        savePicture(u"setup-"_s + Cases::rawValue(step));
    }

    onboarding.setWantDefault(true);
    showStep(Step::Keys);
    click("fix-wispr");
    savePicture(u"setup-rebind"_s);
    click("rebound");
    EXPECT_FALSE(onboarding.clashStillLive());
}

TEST_F(OnboardingPaneViewTest, returnGoesOnUnlessSomethingElseWantsIt)
{
    show("OnboardingPaneView { width: 900; height: 720 }");
    press(Qt::Key_Return);
    press(Qt::Key_Enter);
    EXPECT_EQ(onboarding.step(), Step::DefaultChoice);
    const auto *heard = QAccessible::queryAccessibleInterface(window.activeFocusItem());
    EXPECT_EQ(heard->role(), QAccessible::Heading);
    EXPECT_EQ(heard->text(QAccessible::Name), OnboardingSteps::title(Step::DefaultChoice));
    press(Qt::Key_Tab);
    press(Qt::Key_Return);
    EXPECT_EQ(onboarding.wantDefault(), true);
    EXPECT_EQ(onboarding.step(), Step::Microphone);

    showStep(Step::Tutorial);
    ASSERT_TRUE(waitUntil([this] { return find("wizard-type-paste-field")->hasActiveFocus(); }));
    for (const char letter : QByteArray("remind me to call mom friday afternoon"))
        QTest::keyClick(&window, letter);
    EXPECT_TRUE(waitUntil([this] { return find("wizard-talk-field")->hasActiveFocus(); }));

    showStep(Step::Brain);
    click("provider-openrouter");
    EXPECT_TRUE(find("providerKey")->hasActiveFocus());
    press(Qt::Key_K);
    press(Qt::Key_Return);
    finishBackgroundWork(app);
    EXPECT_TRUE(onboarding.providerTested());
    EXPECT_EQ(onboarding.step(), Step::Brain);
    press(Qt::Key_L);
    EXPECT_EQ(onboarding.providerKey().toLower(), u"l"_s) << "another key takes the place of the concealed one";
}

TEST_F(OnboardingPaneViewTest, closingTheWindowPutsTheSetupOff)
{
    OnboardingWindowController controller(engine);
    controller.show();
    const QWindowList windows = QGuiApplication::topLevelWindows();
    const auto setup = std::ranges::find(windows, u"Brillhaven Setup"_s, &QWindow::title);
    ASSERT_NE(setup, windows.end());
    QCloseEvent close;
    QCoreApplication::sendEvent(*setup, &close);
    EXPECT_FALSE(onboarding.isPresented());
    EXPECT_TRUE(onboarding.needsOnboarding());

    controller.show();
    EXPECT_FALSE((*setup)->isVisible());
    onboarding.start(Force::Yes, OnboardingCoordinator::Path::Default);
    EXPECT_TRUE((*setup)->isVisible());
}
