#include "Dictation/Text/ArticulateService.h"

#include "Support.h"

TEST(ArticulateService, makesARequestOfRambling)
{
    const std::pair<QStringView, QStringView> cases[] = {
        {u" \n", u""},
        {u"um can you please fix the repo", u"Please fix the repo."},
        {u"i wanna add a settings page", u"I want to add a settings page."},
        {u"look i think it's gotta be b-b-broken", u"I think it has to be broken."},
        {u"Well, honestly, it hangs because, you know, the the disk is full, you know.", u"It hangs because the disk is full."},
        {u"add a dark mode toggle to the settings page; fix the login screen; and also make the sidebar load faster on startup",
         u"Add a dark mode toggle to the settings page.\n\nRequirements:\n1. Fix the login screen.\n2. Make the sidebar load faster on startup."},
        {u"The importer fails on every file of more than ten megabytes. We should log the size. Is that a known limit?",
         u"The importer fails on every file of more than ten megabytes. We should log the size. Is that a known limit?"},
    };
    for (const auto &[said, written] : cases)
        EXPECT_EQ(ArticulateService::articulate(said.toString()), written.toString());
}

TEST(ArticulateService, keepsWordsThatMeanSomething)
{
    const std::pair<QStringView, QStringView> cases[] = {
        {u"I like it", u"I like it."},
        {u"Race conditions cause that bug. So we can roll back, keep the old binary.", u"Race conditions cause that bug. So we can roll back, keep the old binary."},
        {u"I was wondering if you can hear me. Could you please not delete it?", u"I was wondering if you can hear me. Could you please not delete it?"},
        {u"It would be great if you could filter the list, but only by date.", u"It would be great if you could filter the list, but only by date."},
        {u"Find out what happens when you open a file and then close the window without saving anything in between", u"Find out what happens when you open a file and then close the window without saving anything in between."},
        {u"Check it in in a separate commit. Run a t-test on D-Day.", u"Check it in in a separate commit. Run a t-test on D-Day."},
        {u"Dear Ann,", u"Dear Ann,"},
        {u"My flight lands at 6:40 p.m., so I should be home by eight.", u"My flight lands at 6:40 p.m., so I should be home by eight."},
        {u"Delete branch A. Actually, delete branch B.", u"Delete branch A. Actually, delete branch B."},
        {u"Send it to Tom, I mean, Ann.", u"Send it to Tom, I mean, Ann."},
        {u"The keys are up, down, left, right.", u"The keys are up, down, left, right."},
        {u"Delete the old branch, okay?", u"Delete the old branch, okay?"},
        {u"Okay, and do it, well, tomorrow. Okay, now push it.", u"Okay, and do it, well, tomorrow. Okay, now push it."},
        {u"Add three buttons: share, like, follow.", u"Add three buttons: share, like, follow."},
        {u"It kinda works, and is basically done.", u"It kind of works, and is basically done."},
        {u"I just want a plan.", u"I just want a plan."},
        {u"Look this up. At the end of the day, send the report.", u"Look this up. At the end of the day, send the report."},
        {u"I feel like dancing.", u"I feel like dancing."},
        {u"I feel like it's too slow", u"I feel like it's too slow."},
        {u"turn right at the light", u"Turn right at the light."},
        {u"right click the icon", u"Right click the icon."},
        {u"look at the log", u"Look at the log."},
        {u"find the root cause, it can cause a crash", u"Find the root cause, it can cause a crash."},
        {u"I was wondering if I could be off. Maybe we should wait.", u"I was wondering if I could be off. Maybe we should wait."},
        {u"Let's say users should be able to log in.", u"Let's say users should be able to log in."},
        {u"It is broken. Please fix it.", u"It is broken. Please fix it."},
        {u"add a dark mode toggle and then fix the login screen", u"Add a dark mode toggle and then fix the login screen."},
        {u"open the .env", u"Open the .env."},
        {u"Why does /api/v1 fail in ci.yml after git rebase -i?", u"Why does /api/v1 fail in ci.yml after git rebase -i?"},
        {u"Do you know why it is not very fast?", u"Do you know why it is not very fast?"},
        {u"What kind of error is this, and what does the API actually return?", u"What kind of error is this, and what does the API actually return?"},
        {u"Use nvm to install node 20 on the wip branch.", u"Use nvm to install node 20 on the wip branch."},
        {u"The thing is broken, and these changes cause the crash at the end of the day.", u"The thing is broken, and these changes cause the crash at the end of the day."},
        {u"So far a lot of memory is used when it needs to re-render.", u"So far a lot of memory is used when it needs to re-render."},
        {u"Rename the function and the tests that call it so that the new name shows up in the logs as well as in the docs.", u"Rename the function and the tests that call it so that the new name shows up in the logs as well as in the docs."},
        {u"When the user logs in and then closes the window, the session should stay open for another ten minutes.", u"When the user logs in and then closes the window, the session should stay open for another ten minutes."},
        {u"Change just the header, rename the button to \"just do it\" and run npm test in ../app.", u"Change just the header, rename the button to \"just do it\" and run npm test in ../app."},
        {u"I've written to the hoster about the outage of last night, and to Ann about the money. Log files are attached.",
         u"I've written to the hoster about the outage of last night, and to Ann about the money. Log files are attached."},
        {u"We could lose data if the disk is full. I also want to know whether it was like that before the last release.", u"We could lose data if the disk is full. I also want to know whether it was like that before the last release."},
        {u"Kannst du das UI um eine Suche erweitern, also im Kopf?", u"Kannst du das UI um eine Suche erweitern, also im Kopf?"},
    };
    for (const auto &[said, written] : cases)
        EXPECT_EQ(ArticulateService::articulate(said.toString()), written.toString());
}
