#include "Settings/SpeechLexicon.h"

#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Files.h"
#include "Settings/VoiceSettings.h"
#include "Settings/WakePhraseUtil.h"

#include "BackgroundWork.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(SpeechLexicon, correctsWholeWordsOutsidePathsAndNames)
{
    const TestPlatform platform;
    BrillhavenSettings::commandAliasesRaw.set(u"Get = git; git hub → GitHub\nsea++ > c++, a=b=c, =x, git = svn, vessel=vesta"_s);
    ASSERT_TRUE(Files::replace(BrillhavenAppSupport::applicationSupportDirectory() + u"/Brillhaven/voice-profile/profile.json"_s,
                               R"({"samples":[{"prompt":"Now please ask Claude about the tests.","transcript":"now please ask cloud about the tests"},
                                              {"prompt":"Take a quick note","transcript":"take a quick look"},
                                              {"prompt":"Open the editor","transcript":"open the"},
                                              {"prompt":"Run it","transcript":"you"}]})"));
    SpeechLexicon::reloadProfileAliases();
    finishBackgroundWork(QObject());

    const std::pair<QStringView, QStringView> cases[] = {
        {u"GET it, forget it. Get!", u"git it, forget it. git!"},
        {u"git hub and sea++", u"github and c++"},
        {u"get ~/get/x. /usr/get get_all get-it get", u"git ~/get/x. /usr/get get_all get-it git"},
        {u"Ask cloud about the cloud", u"ask claude about the cloud"},
        {u"you open the a", u"you open the a"},
        {u"Take a quick look at the log", u"Take a quick look at the log"},
        {u"Take a quick look.", u"take a quick note."},
    };
    for (const auto &[heard, meant] : cases)
        EXPECT_EQ(SpeechLexicon::applyAliasesPreservingStructure(heard.toString()), meant.toString());
    EXPECT_TRUE(WakePhraseUtil::expandedPhrases({u"hey vessa"_s}).contains(u"okay vesta"_s));
}
