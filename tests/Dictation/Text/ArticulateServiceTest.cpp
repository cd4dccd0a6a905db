#include "Dictation/Text/ArticulateService.h"

#include "Support.h"

TEST(ArticulateService, makesARequestOfRambling)
{
    const std::pair<QStringView, QStringView> cases[] = {
        {u" \n", u""},
        {u"um can you please fix the repo", u"Please fix the repository."},
        {u"i wanna add a settings page", u"I want to add a settings page."},
        {u"look the ui is slow cause it polls", u"The UI is slow because it polls."},
        {u"Actually, it is, like, broken. Honestly, it hangs, right?", u"It is, broken. It hangs?"},
        {u"add a dark mode toggle to the settings page, and then fix the login screen and also make the sidebar load faster on startup",
         u"Add a dark mode toggle to the settings page.\n\nRequirements:\n1. Fix the login screen.\n2. Make the sidebar load faster on startup."},
        {u"the export button is broken; adding a retry option for the upload step would be nice; also to support larger files in the importer",
         u"The export button is broken.\n\nRequirements:\n1. Add a retry option for the upload step would be nice.\n2. Support larger files in the importer."},
        {u"The importer fails on every file of more than ten megabytes. We should log the size. Is that a known limit?",
         u"The importer fails on every file of more than ten megabytes.\n\nRequirements:\n1. Log the size.\n2. Is that a known limit?"},
    };
    for (const auto &[said, written] : cases)
        EXPECT_EQ(ArticulateService::articulate(said.toString()), written.toString());
}

TEST(ArticulateService, keepsWordsThatMeanSomething)
{
    const std::pair<QStringView, QStringView> cases[] = {
        {u"I like it", u"I like it."},
        {u"turn right at the light", u"Turn right at the light."},
        {u"right click the icon", u"Right click the icon."},
        {u"look at the log", u"Look at the log."},
        {u"find the root cause, it can cause a crash", u"Find the root cause, it can cause a crash."},
        {u"I want to be able to export", u"I want to export."},
        {u"It is broken. Please fix it.", u"It is broken. Please fix it."},
        {u"add a dark mode toggle and then fix the login screen", u"Add a dark mode toggle and then fix the login screen."},
        {u"open the .env", u"Open the .env."},
    };
    for (const auto &[said, written] : cases)
        EXPECT_EQ(ArticulateService::articulate(said.toString()), written.toString());
}
