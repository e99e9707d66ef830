#include "webdriver/error.h"
#include "webdriver/process_group.h"

#include <QDir>
#include <QFile>
#include <QTemporaryFile>

#include <memory>
#include <string>

#include <windows.h>

using namespace Qt::StringLiterals;

namespace webdriver {

namespace {

struct HandleCloser {
    void operator()(HANDLE handle) const { CloseHandle(handle); }
};
using Handle = std::unique_ptr<void, HandleCloser>;

constexpr DWORD EXIT_TIMEOUT_MS = 2000;

WebDriverError start_error(const QString& program) {
    return {u"driver not found"_s, u"%1 could not be started (error %2)."_s.arg(program).arg(GetLastError())};
}

/// Creates a job that kills its processes when its last handle is closed, even if this application crashes.
Handle make_job() {
    Handle job(CreateJobObjectW(nullptr, nullptr));
    JOBOBJECT_EXTENDED_LIMIT_INFORMATION limits{};
    limits.BasicLimitInformation.LimitFlags = JOB_OBJECT_LIMIT_KILL_ON_JOB_CLOSE;
    if (job && !SetInformationJobObject(job.get(), JobObjectExtendedLimitInformation, &limits, sizeof(limits)))
        job.reset();
    return job;
}

Handle open_inheritable(const QString& path) {
    SECURITY_ATTRIBUTES inherit{sizeof(inherit), nullptr, TRUE};
    const HANDLE file = CreateFileW(reinterpret_cast<const wchar_t*>(path.utf16()), FILE_APPEND_DATA,
                                    FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, &inherit, OPEN_EXISTING,
                                    FILE_ATTRIBUTE_NORMAL, nullptr);
    return Handle(file == INVALID_HANDLE_VALUE ? nullptr : file);
}

}  // namespace

struct ProcessGroup::Handles {
    QTemporaryFile output;
    Handle job;
    Handle leader;
};

ProcessGroup::ProcessGroup(const QString& program, const QStringList& arguments)
    : handles_(std::make_unique<Handles>()) {
    handles_->job = make_job();
    if (!handles_->job || !handles_->output.open()) throw start_error(program);
    const Handle output = open_inheritable(QDir::toNativeSeparators(handles_->output.fileName()));
    if (!output) throw start_error(program);

    std::wstring command = u"\"%1\" %2"_s.arg(QDir::toNativeSeparators(program), arguments.join(u' ')).toStdWString();
    STARTUPINFOW startup{};
    startup.cb = sizeof(startup);
    startup.dwFlags = STARTF_USESTDHANDLES;
    startup.hStdOutput = output.get();
    startup.hStdError = output.get();
    PROCESS_INFORMATION process{};
    // Start the program suspended and resume it once it belongs to the job, so that no child process can escape the
    // job.
    if (!CreateProcessW(nullptr, command.data(), nullptr, nullptr, TRUE, CREATE_NO_WINDOW | CREATE_SUSPENDED, nullptr,
                        nullptr, &startup, &process))
        throw start_error(program);
    handles_->leader.reset(process.hProcess);
    const Handle thread(process.hThread);
    if (!AssignProcessToJobObject(handles_->job.get(), process.hProcess)) {
        const WebDriverError error = start_error(program);
        TerminateProcess(process.hProcess, 1);
        throw error;
    }
    ResumeThread(thread.get());
}

ProcessGroup::~ProcessGroup() { kill_all(); }

QByteArray ProcessGroup::output() const {
    QFile file(handles_->output.fileName());
    return file.open(QIODevice::ReadOnly) ? file.read(4096) : QByteArray();
}

bool ProcessGroup::is_leader_running() const { return WaitForSingleObject(handles_->leader.get(), 0) == WAIT_TIMEOUT; }

void ProcessGroup::kill_all() {
    TerminateJobObject(handles_->job.get(), 1);
    // Give the program time to exit, because TerminateJobObject() doesn't wait for that.
    WaitForSingleObject(handles_->leader.get(), EXIT_TIMEOUT_MS);
}

bool ProcessGroup::is_running(qint64 pid) {
    const Handle process(OpenProcess(SYNCHRONIZE, FALSE, static_cast<DWORD>(pid)));
    return process && WaitForSingleObject(process.get(), 0) == WAIT_TIMEOUT;
}

}  // namespace webdriver
