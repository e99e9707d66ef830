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

/// Starts the program in a group, or as the leader of a new one when that is 0. Gives errno.
int spawn(const QString& program, const QStringList& arguments, int input, int output, pid_t group, pid_t& pid) {
    std::vector<QByteArray> texts{QFile::encodeName(program)};
    for (const QString& argument : arguments) texts.push_back(QFile::encodeName(argument));
    std::vector<char*> words;
    words.reserve(texts.size() + 1);
    for (QByteArray& text : texts) words.push_back(text.data());
    words.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, input, STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&files, output, STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&files, output, STDERR_FILENO);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP);
    posix_spawnattr_setpgroup(&attributes, group);
    const int failure = posix_spawnp(&pid, words[0], &files, &attributes, words.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return failure;
}

}  // namespace

struct ProcessGroup::Handles {
    pid_t leader = 0;
    pid_t guard = 0;
    int lifeline = -1;
    bool ended = false;
    // A file, not a pipe: nobody needs to go on reading it, and the browser inherits it.
    std::FILE* output = std::tmpfile();

    ~Handles() {
        if (output) std::fclose(output);
        if (lifeline >= 0) ::close(lifeline);
    }

    int start(const QString& program, const QStringList& arguments) {
        static const int nothing = ::open("/dev/null", O_RDONLY | O_CLOEXEC);
        return output ? spawn(program, arguments, nothing, fileno(output), 0, leader) : errno;
    }

    /// However this program ends, the system closes its lifeline. Then the guard's read returns, and it ends the group.
    void start_guard() {
        std::array<int, 2> ends{};
        if (::pipe(ends.data()) != 0) return;
        for (const int end : ends) ::fcntl(end, F_SETFD, FD_CLOEXEC);
        lifeline = ends[1];
        if (spawn(u"/bin/sh"_s, {u"-c"_s, u"read line; kill -KILL 0"_s}, ends[0], fileno(output), leader, guard) != 0)
            guard = 0;
        ::close(ends[0]);
    }
};

ProcessGroup::ProcessGroup(const QString& program, const QStringList& arguments)
    : handles_(std::make_unique<Handles>()) {
    if (const int failure = handles_->start(program, arguments); failure != 0)
        throw WebDriverError(u"driver not found"_s, u"%1 cannot be started: %2"_s.arg(
                                                        program, QString::fromLocal8Bit(std::strerror(failure))));
    handles_->start_guard();
}

ProcessGroup::~ProcessGroup() { end(); }

QByteArray ProcessGroup::output() const {
    QByteArray text(4096, '\0');
    const ssize_t size = pread(fileno(handles_->output), text.data(), static_cast<std::size_t>(text.size()), 0);
    text.truncate(size > 0 ? size : 0);
    return text;
}

bool ProcessGroup::is_leader_running() const {
    // The leader stays in the system's list until end(), so that no other process gets its number and our signal.
    siginfo_t state{};
    return !handles_->ended &&
           waitid(P_PID, static_cast<id_t>(handles_->leader), &state, WEXITED | WNOHANG | WNOWAIT) == 0 &&
           state.si_pid == 0;
}

void ProcessGroup::end() {
    if (handles_->ended) return;
    handles_->ended = true;
    ::kill(-handles_->leader, SIGKILL);
    waitpid(handles_->leader, nullptr, 0);
    if (handles_->guard != 0) waitpid(handles_->guard, nullptr, 0);
}

bool ProcessGroup::is_running(qint64 pid) {
    if (pid <= 0 || (::kill(static_cast<pid_t>(pid), 0) != 0 && errno == ESRCH)) return false;
    // A process that has ended stays in the list until its parent has looked.
    QFile stat(u"/proc/%1/stat"_s.arg(pid));
    if (!stat.open(QIODevice::ReadOnly)) return true;
    const QByteArray text = stat.readAll();
    return text.mid(text.lastIndexOf(')') + 2, 1) != "Z";
}

}  // namespace webdriver
