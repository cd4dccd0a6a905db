// Launch PROGRAM          starts it, waits until it is on screen, ends the compositor, asks the program to end, and
//                         returns its exit code
// Launch PROGRAM OTHER    compares how long the two take until they are on screen, and watches PROGRAM at rest

#include "Backdrop.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>
#include <thread>
#include <vector>

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;
using Milliseconds = std::chrono::duration<double, std::milli>;

constexpr auto patience = 3min; // for what hangs: a slow machine takes its time

// Looks at the top centre of the screen until it is in the wanted state; after the limit the whole
// process ends with code 1.
static void waitUntilCovered(bool covered, const Backdrop &backdrop)
{
    const auto end = Clock::now() + patience;
    while (backdrop.isCovered() != covered) {
        if (Clock::now() > end) {
            std::fputs(covered ? "Nothing came on screen.\n" : "The screen does not become free.\n", stderr);
            std::exit(1);
        }
        // This pause bounds how late a launch is noticed: about half a millisecond, plus the
        // query.
        std::this_thread::sleep_for(500us);
    }
}

/// The process and all that it has started.
static std::vector<pid_t> familyOf(pid_t head)
{
    // Maps each parent to its children, from one pass over /proc. Names that are no number give id
    // 0 and are skipped; a process that has ended meanwhile has no status to read and adds
    // nothing.
    std::multimap<pid_t, pid_t> children;
    for (const auto &process : std::filesystem::directory_iterator("/proc")) {
        const auto id = pid_t(std::atol(process.path().filename().c_str()));
        std::ifstream status(process.path() / "status");
        for (std::string word; id && status >> word;) {
            if (word == "PPid:" && status >> word)
                children.emplace(std::stoi(word), id);
        }
    }
    // The list grows while it is walked, so grandchildren come in too: with 10 the parent of 11
    // and 12, and 11 of 13, it becomes 10, 11, 12, 13. It goes by index because push_back may move
    // the elements.
    std::vector<pid_t> family{head};
    for (size_t next = 0; next < family.size(); ++next) {
        for (auto [child, last] = children.equal_range(family[next]); child != last; ++child)
            family.push_back(child->second);
    }
    return family;
}

/// A program that is on screen.
class Program
{
public:
    Program(char *path, const Backdrop &backdrop)
    {
        // A window of the previous program that is still closing would otherwise pass for this
        // one's.
        waitUntilCovered(false, backdrop);
        m_start = Clock::now();
        // It gets no arguments, only this process's environment.
        char *const arguments[] = {path, nullptr};
        if (posix_spawn(&m_id, path, nullptr, nullptr, arguments, environ) != 0) {
            std::perror(path);
            std::exit(1);
        }
        waitUntilCovered(true, backdrop);
        m_launchTime = Clock::now() - m_start;
    }

    Milliseconds launchTime() const { return m_launchTime; }

    /// From the start until the face is seen in that area, looked for at that pace.
    std::pair<Milliseconds, xcb_point_t> awaitFace(const Backdrop &backdrop, xcb_rectangle_t area,
                                                   Milliseconds pace) const
    {
        // Limit and result both count from the spawn, not from this call. The face may have been
        // there for up to one pace, plus the search, before it is noticed.
        for (; Clock::now() < m_start + patience; std::this_thread::sleep_for(pace)) {
            if (const auto place = backdrop.findFace(area))
                return {Clock::now() - m_start, *place};
        }
        std::fputs("No face came on screen.\n", stderr);
        // std::exit would leave the program running.
        end();
        std::exit(1);
    }

    /// With that of the web engine's processes.
    Milliseconds processorTime() const
    {
        Milliseconds sum{};
        for (const pid_t id : familyOf(m_id)) {
            // This clock covers all threads of one process. If the process has ended since it was
            // listed, one of the calls fails and it adds nothing.
            clockid_t clock{};
            timespec time{};
            if (clock_getcpuclockid(id, &clock) == 0 && clock_gettime(clock, &time) == 0)
                sum += std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
        }
        return sum;
    }

    /// Of all its processes, without the libraries.
    double ownMegabytes() const
    {
        // Pss splits a shared page among the processes that share it, so the sum over the family
        // does not count it several times. Anon leaves out what is backed by files. The figures
        // are in kB: 2048 become 2 MB.
        double kilobytes = 0;
        for (const pid_t id : familyOf(m_id)) {
            std::ifstream status("/proc/" + std::to_string(id) + "/smaps_rollup");
            for (std::string word; status >> word;) {
                if (word == "Pss_Anon:" && status >> word)
                    kilobytes += std::stod(word);
            }
        }
        return kilobytes / 1024;
    }

    /// How often each of its threads has gone to sleep.
    std::map<std::string, long> wakeUps() const
    {
        // Keyed by thread id, and only for the main process, unlike the two sums above.
        std::map<std::string, long> counts;
        for (const auto &thread : std::filesystem::directory_iterator("/proc/" + std::to_string(m_id) + "/task")) {
            std::ifstream status(thread.path() / "status");
            for (std::string word; status >> word;) {
                // Whole words are compared, so the line for nonvoluntary switches does not match.
                if (word == "voluntary_ctxt_switches:" && status >> word)
                    counts[thread.path().filename()] = std::stol(word);
            }
        }
        return counts;
    }

    // Waits until the process is gone and reaps it, so it belongs once at the end of each Program;
    // no destructor does it. A death by signal gives 128 plus its number, as in a shell: 143 for
    // SIGTERM.
    int end() const
    {
        int status = 0;
        kill(m_id, SIGTERM);
        waitpid(m_id, &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
    }

private:
    pid_t m_id = 0;
    Clock::time_point m_start;
    Milliseconds m_launchTime{};
};

// Sorts its own copy. Of eleven times it takes index 5, the middle one; of an even number, the
// upper of the two in the middle. The list must not be empty.
static Milliseconds median(std::vector<Milliseconds> times)
{
    std::ranges::sort(times);
    return times[times.size() / 2];
}

static void report(const char *what, double figure)
{
    std::printf("%s = %g\n", what, figure);
}

struct Rest
{
    double processor; ///< share of a core
    double wakeUps; ///< each second
    // In MB, for the whole family of processes.
    double memory;
};

static Rest watchRest(const Program &program, std::chrono::seconds time)
{
    std::this_thread::sleep_for(13s); // a start has its aftermath
    const Milliseconds before = program.processorTime();
    auto wakeUpsBefore = program.wakeUps();
    std::this_thread::sleep_for(time);
    long wakeUps = 0;
    // The counts run from each thread's start, so only the difference belongs to the interval. A
    // thread that is new gets 0 from operator[] and counts in full: one going from 40 to 100 and a
    // new one with 5 make 65.
    for (const auto &[thread, count] : program.wakeUps()) // one that has ended must take nothing away
        wakeUps += count - wakeUpsBefore[thread];
    // Dividing two durations gives a plain ratio, whatever their units: 600 ms of processor time
    // in 60 s is 0.01, or 1 % of a core.
    return {(program.processorTime() - before) / time, double(wakeUps) / double(time.count()), program.ownMegabytes()};
}

/// From the next start on, by the stored setting "brillhaven.showFloatingVessa".
static void hideCompanion()
{
    const std::filesystem::path folder(std::string(getenv("HOME")) + "/.config/Brillhaven");
    // A CBOR map with one pair: A1 opens it, 78 1C announces a text of 28 bytes, the key, and F4
    // is false. A key of another length needs another 1C. The literal is split because the escape
    // would otherwise swallow the key's b as a hex digit. Opening the file this way replaces all
    // that it held.
    std::ofstream(folder / "com.corvanel.brillhaven.cbor", std::ios::binary) << "\xA1\x78\x1C"
                                                                                "brillhaven.showFloatingVessa"
                                                                                "\xF4";
}

// Runs in three stages: one start finds where the face is, eleven rounds time both programs, and
// two long watches, with the face and without, give its cost as their difference. Each program has
// to end before the next starts, as the constructor waits for a free screen.
static void compare(char *path, char *otherPath, const Backdrop &backdrop)
{
    const Program first(path, backdrop);
    const xcb_point_t hair = first.awaitFace(backdrop, backdrop.whole(), 200ms).second;
    // A square of 16 pixels around the first hair pixel: hair at (700, 40) gives columns 692 to
    // 707 and rows 40 to 55. So small an area can be fetched every 10 ms, where the search of the
    // whole screen went by 200.
    const xcb_rectangle_t head{int16_t(hair.x - 8), hair.y, 16, 16};
    first.end();

    std::vector<Milliseconds> times, otherTimes, faceTimes;
    // The two take turns, so a machine that slows down meanwhile affects both alike.
    for (int turn = 0; turn < 11; ++turn) {
        const Program other(otherPath, backdrop);
        otherTimes.push_back(other.launchTime());
        other.end();
        const Program program(path, backdrop);
        times.push_back(program.launchTime());
        faceTimes.push_back(program.awaitFace(backdrop, head, 10ms).first);
        program.end();
    }

    const Program withFace(path, backdrop);
    const Rest seen = watchRest(withFace, 60s);
    withFace.end();
    // The timing of the face and the watch with it must be over by now.
    hideCompanion();
    const Program program(path, backdrop);
    const Rest rest = watchRest(program, 120s); // the rarer refreshes come into it too
    program.end();

    std::printf("on screen after %.0f ms, a bare window after %.0f ms\n", median(times).count(),
                median(otherTimes).count());
    report("launch, times that of a bare window", median(times) / median(otherTimes));
    report("processor at rest, % of a core", 100 * rest.processor);
    report("wake-ups at rest, each second", rest.wakeUps);
    // With 1.5 % in the first watch and 0.9 % in the second, the face costs 0.6 %.
    report("processor for the face that blinks, % of a core", 100 * (seen.processor - rest.processor));
    report("face on screen, s", median(faceTimes) / 1s);
    report("own memory at rest, MB", seen.memory);
}

int main(int argc, char **argv)
{
    // Must precede the first spawn, which hands the environment on.
    setenv("BRILLHAVEN_SETUP", "done", 1); // as at every launch but the first
    // Has to exist before a Program, whose constructor looks for its colour.
    const Backdrop backdrop;
    if (argc == 3) {
        compare(argv[1], argv[2], backdrop);
        return 0;
    }
    if (argc != 2)
        return 2;
    const Program program(argv[1], backdrop);
    std::printf("on screen after %.0f ms\n", program.launchTime().count());
    backdrop.endCompositor();
    bool hidesTheDesktop = true;
    // Transparent parts that turn black differ from the backdrop's colour. The point looked at
    // lies away from the top centre, and the loop ends as soon as the backdrop shows there again.
    for (const auto end = Clock::now() + patience;
         hidesTheDesktop && Clock::now() < end;) { // its web engine may be starting
        std::this_thread::sleep_for(1s);
        hidesTheDesktop = backdrop.isCovered(100, 100);
    }
    if (hidesTheDesktop)
        std::fputs("Without a compositor the program hides the desktop.\n", stderr);
    // Zero only if the program ended with 0 and the desktop is visible; exit code 2 with a hidden
    // desktop gives 3.
    return program.end() | int(hidesTheDesktop);
}
