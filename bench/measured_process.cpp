/*
 * Measures work in a forked child, so that its memory and any crash stay out of the caller. Both
 * entry points hand a function to one helper, which waits for the child and takes its cost from
 * the kernel. RunForked then puts its own, narrower time in place of that of the whole child.
 */
#include "measured_process.h"

#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <ctime>

namespace tsrn::bench {
namespace {

double Seconds(const timeval& time) {
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) / 1e6;
}

std::optional<Cost> RunChild(const std::function<bool()>& run) {
    constexpr double kKiBPerMiB = 1024;
    // Text still in the buffer would be copied into the child, which could print it again.
    std::fflush(stdout);
    const pid_t child = fork();
    if (child == 0) {
        unsetenv("DISPLAY");
        unsetenv("WAYLAND_DISPLAY");
        _exit(run() ? EXIT_SUCCESS : EXIT_FAILURE);
    }
    int status = 0;
    rusage usage{};
    // A signal makes the status nonzero too, so a crash counts as a failure.
    if (child < 0 || wait4(child, &status, 0, &usage) < 0 || status != 0) return std::nullopt;
    return Cost{Seconds(usage.ru_utime) + Seconds(usage.ru_stime), static_cast<double>(usage.ru_maxrss) / kKiBPerMiB};
}

}  // namespace

std::optional<Cost> RunSelf(std::vector<std::string> arguments) {
    arguments.insert(arguments.begin(), "/proc/self/exe");
    std::vector<char*> argv;
    for (std::string& argument : arguments) argv.push_back(argument.data());
    argv.push_back(nullptr);
    // execv returns only when it fails, and the child then exits as a failure.
    return RunChild([&] { return execv(argv[0], argv.data()) == 0; });
}

std::optional<Cost> RunForked(const std::function<bool()>& prepare, const std::function<void()>& work) {
    // An ordinary variable would change only in the child's copy.
    void* shared = mmap(nullptr, sizeof(double), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED) return std::nullopt;
    double& seconds = *static_cast<double*>(shared);
    std::optional<Cost> cost = RunChild([&] {
        if (!prepare()) return false;
        const std::clock_t start = std::clock();
        work();
        seconds = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
        return true;
    });
    if (cost) cost->seconds = seconds;
    munmap(shared, sizeof(double));
    return cost;
}

}  // namespace tsrn::bench
