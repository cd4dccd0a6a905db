#include "App/Settings/Dictation/DictionaryEditorPage.h"
#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/Text/DictionaryStore.h"
#include "Dictation/Text/SnippetStore.h"

#include "FakeMicrophone.h"
#include "ViewStage.h"

using namespace Qt::StringLiterals;

namespace {

struct TypeTextCards : testing::Test, ViewStage
{
    void type(const char *field, const QByteArray &text)
    {
        click(field);
        QTest::keyClick(&window, Qt::Key_End);
        for (const char key : text)
            QTest::keyClick(&window, key);
    }

    /// The window does not grow with the list.
    void showCard(const QByteArray &card) { show("Item { width: 460; height: 1050; " + card + " {} }"); }

    void clickAndDraw(const char *name)
    {
        click(name);
        picture();
    }
};

} // namespace

TEST_F(TypeTextCards, switchesWriteTheSettingsAndRestWithoutCleanup)
{
    const auto &microphone = platform.use<FakeMicrophone>(platform.microphone);
    const DictationSettings &settings = DictationController::shared().settings();
    show("SettingsColumn { width: 460; TypeBehaviorCard {} TypeCleanupCard {} }");
    click("playSounds");
    click("micMode");
    EXPECT_TRUE(settings.playSounds());
    EXPECT_EQ(microphone.modePickers, 1);

    for (const char *name : {"cleanupEnabled", "stripLightFillers"})
        click(name);
    EXPECT_FALSE(settings.cleanupEnabled());
    EXPECT_TRUE(settings.stripLightFillers());
    savePicture(u"type-behavior"_s);
}

TEST_F(TypeTextCards, aNewPairIsListedAtOnce)
{
    DictionaryStore &store = DictionaryStore::shared();
    showCard("TypeDictionaryCard");
    type("spokenField", "  Kube ");
    showCard("TypeDictionaryCard");
    EXPECT_EQ(find("spokenField")->property("text").toString(), u"  Kube "_s) << "half a pair is kept";
    type("writtenField", " ");
    EXPECT_FALSE(find("add")->isEnabled());
    type("writtenField", "Kub");
    press(Qt::Key_Return);
    EXPECT_EQ(store.entries().size(), 31) << "It would cut a word short";
    EXPECT_TRUE(find("refusal")->property("text").toString().startsWith("Not added"_L1));
    EXPECT_EQ(find("writtenField")->property("text").toString(), u" Kub"_s);

    type("writtenField", "ernetes");
    EXPECT_EQ(find("refusal")->property("text").toString(), QString());
    press(Qt::Key_Return);
    picture();
    EXPECT_EQ(store.apply(u"kube"_s), u"Kubernetes"_s);
    EXPECT_EQ(find("spokenField")->property("text").toString() + find("writtenField")->property("text").toString(), u""_s);
    savePicture(u"type-dictionary"_s);

    press(Qt::Key_Backtab);
    ASSERT_EQ(window.activeFocusItem()->objectName(), u"remove-“Kube”"_s);
    press(Qt::Key_Space);
    picture();
    store.flush();
    const auto stored = JsonFile::load<QList<DictionaryEntry>>(platform.folders.data + "/Brillhaven/dictionary.json"_L1);
    ASSERT_EQ(stored, store.entries());
    EXPECT_EQ(stored->size(), 31);
    press(Qt::Key_Backtab);
    EXPECT_EQ(window.activeFocusItem()->objectName(), u"remove-“visual studio code”"_s);

    click("spokenField");
    for (int number = 1; number <= 41; ++number)
        store.add(u"word %1"_s.arg(number), u"x"_s);
    picture();
    press(Qt::Key_Backtab);
    EXPECT_EQ(window.activeFocusItem()->objectName(), u"remove-“word 41”"_s);
    DictionaryEditorPage page(app);
    EXPECT_EQ(page.caption(), u"+1 more"_s);
}

TEST_F(TypeTextCards, aSnippetKeepsItsSpacesAndShowsOnOneLine)
{
    SnippetStore &store = SnippetStore::shared();
    showCard("TypeSnippetsCard");
    savePicture(u"type-snippets-empty"_s);
    type("spokenField", " sig ");
    type("writtenField", " Yours ");
    clickAndDraw("add");
    EXPECT_EQ(store.expand(u"sig"_s), u" Yours "_s);

    store.add(u"home\naddress"_s, u"<b>Ada</b>\r\n12 Long Road, "_s.repeated(9));
    savePicture(u"type-snippets"_s);
    clickAndDraw("remove-sig");
    EXPECT_EQ(store.entries().size(), 1);
    EXPECT_FALSE(find("remove-sig"));
    press(Qt::Key_Backtab);
    EXPECT_EQ(window.activeFocusItem()->objectName(), u"remove-home ⏎ address"_s);
}
