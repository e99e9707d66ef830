#include "webdriver/error.h"
#include "webdriver/process_group.h"

#include <QFile>

#include <array>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <vector>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

extern char** environ;

using namespace Qt::StringLiterals;

namespace webdriver {

namespace {

/// Starts a program in the given process group, or as the leader of a new group if `group` is 0. Returns 0 or an error
/// number.
int spawn(const QString& program, const QStringList& arguments, int input, int output, pid_t group, pid_t& pid) {
    std::vector<QByteArray> encoded{QFile::encodeName(program)};
    for (const QString& argument : arguments) encoded.push_back(QFile::encodeName(argument));
    std::vector<char*> argv;
    argv.reserve(encoded.size() + 1);
    for (QByteArray& argument : encoded) argv.push_back(argument.data());
    argv.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, input, STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&files, output, STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&files, output, STDERR_FILENO);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP);
    posix_spawnattr_setpgroup(&attributes, group);
    const int error = posix_spawnp(&pid, argv[0], &files, &attributes, argv.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return error;
}

}  // namespace

struct ProcessGroup::Handles {
    pid_t leader = 0;
    pid_t guard = 0;
    int lifeline = -1;
    bool was_killed = false;
    // Use a file instead of a pipe: the browser inherits the output, and would block once an unread pipe is full.
    std::FILE* output = std::tmpfile();

    ~Handles() {
        if (output) std::fclose(output);
        if (lifeline >= 0) ::close(lifeline);
    }

    int start(const QString& program, const QStringList& arguments) {
        static const int dev_null = ::open("/dev/null", O_RDONLY | O_CLOEXEC);
        return output ? spawn(program, arguments, dev_null, fileno(output), 0, leader) : errno;
    }

    /// Starts a shell that kills the group when this application exits. The shell waits for input from a pipe, which
    /// the system closes even if the application crashes.
    void start_guard() {
        std::array<int, 2> pipe_ends{};
        if (::pipe(pipe_ends.data()) != 0) return;
        for (const int pipe_end : pipe_ends) ::fcntl(pipe_end, F_SETFD, FD_CLOEXEC);
        lifeline = pipe_ends[1];
        if (spawn(u"/bin/sh"_s, {u"-c"_s, u"read line; kill -KILL 0"_s}, pipe_ends[0], fileno(output), leader, guard) !=
            0)
            guard = 0;
        ::close(pipe_ends[0]);
    }
};

ProcessGroup::ProcessGroup(const QString& program, const QStringList& arguments)
    : handles_(std::make_unique<Handles>()) {
    if (const int error = handles_->start(program, arguments); error != 0)
        throw WebDriverError(u"driver not found"_s, u"%1 could not be started: %2"_s.arg(
                                                        program, QString::fromLocal8Bit(std::strerror(error))));
    handles_->start_guard();
}

ProcessGroup::~ProcessGroup() { kill_all(); }

QByteArray ProcessGroup::output() const {
    QByteArray text(4096, '\0');
    const ssize_t size = pread(fileno(handles_->output), text.data(), static_cast<std::size_t>(text.size()), 0);
    text.truncate(size > 0 ? size : 0);
    return text;
}

bool ProcessGroup::is_leader_running() const {
    // WNOWAIT leaves an exited leader in the process table until kill_all(). Otherwise, another process could get its
    // ID and be killed instead.
    siginfo_t state{};
    return !handles_->was_killed &&
           waitid(P_PID, static_cast<id_t>(handles_->leader), &state, WEXITED | WNOHANG | WNOWAIT) == 0 &&
           state.si_pid == 0;
}

void ProcessGroup::kill_all() {
    if (handles_->was_killed) return;
    handles_->was_killed = true;
    ::kill(-handles_->leader, SIGKILL);
    waitpid(handles_->leader, nullptr, 0);
    if (handles_->guard != 0) waitpid(handles_->guard, nullptr, 0);
}

bool ProcessGroup::is_running(qint64 pid) {
    if (pid <= 0 || (::kill(static_cast<pid_t>(pid), 0) != 0 && errno == ESRCH)) return false;
    // An exited process remains as a zombie until its parent has waited for it. A zombie doesn't count as running.
    QFile stat(u"/proc/%1/stat"_s.arg(pid));
    if (!stat.open(QIODevice::ReadOnly)) return true;
    const QByteArray text = stat.readAll();
    return text.mid(text.lastIndexOf(')') + 2, 1) != "Z";
}

}  // namespace webdriver
