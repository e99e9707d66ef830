#include "webdriver/error.h"
#include "webdriver/process_group.h"

#include <QDir>
#include <QFile>
#include <QTemporaryFile>

#include <windows.h>

using namespace Qt::StringLiterals;

namespace webdriver {

/// The job object holds the program and all that it starts; closing its handle ends whoever is left.
struct ProcessGroup::Handles {
    HANDLE job = nullptr;
    HANDLE process = nullptr;
    QTemporaryFile output;

    ~Handles() {
        if (process) CloseHandle(process);
        if (job) CloseHandle(job);
    }
};

namespace {

WebDriverError start_error(const QString& program) {
    return {u"driver not found"_s, u"%1 cannot be started (error %2)."_s.arg(program).arg(GetLastError())};
}

HANDLE open_inheritable(const QString& path) {
    SECURITY_ATTRIBUTES inherit{sizeof(inherit), nullptr, TRUE};
    return CreateFileW(reinterpret_cast<const wchar_t*>(path.utf16()), FILE_APPEND_DATA,
                       FILE_SHARE_READ | FILE_SHARE_WRITE, &inherit, OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, nullptr);
}

HANDLE make_job() {
    HANDLE job = CreateJobObjectW(nullptr, nullptr);
    JOBOBJECT_EXTENDED_LIMIT_INFORMATION limits{};
    limits.BasicLimitInformation.LimitFlags = JOB_OBJECT_LIMIT_KILL_ON_JOB_CLOSE;
    SetInformationJobObject(job, JobObjectExtendedLimitInformation, &limits, sizeof(limits));
    return job;
}

}  // namespace

ProcessGroup::ProcessGroup(const QString& program, const QStringList& arguments)
    : handles_(std::make_unique<Handles>()) {
    if (!handles_->output.open()) throw start_error(program);
    const HANDLE output = open_inheritable(QDir::toNativeSeparators(handles_->output.fileName()));

    std::wstring command = u"\"%1\" %2"_s.arg(QDir::toNativeSeparators(program), arguments.join(u' ')).toStdWString();
    STARTUPINFOW startup{};
    startup.cb = sizeof(startup);
    startup.dwFlags = STARTF_USESTDHANDLES;
    startup.hStdOutput = output;
    PROCESS_INFORMATION process{};
    // Suspended until it is in the job, so that nothing it starts can escape.
    const BOOL started = CreateProcessW(nullptr, command.data(), nullptr, nullptr, TRUE,
                                        CREATE_NO_WINDOW | CREATE_SUSPENDED, nullptr, nullptr, &startup, &process);
    const WebDriverError error = start_error(program);
    CloseHandle(output);
    if (!started) throw error;
    handles_->process = process.hProcess;
    handles_->job = make_job();
    AssignProcessToJobObject(handles_->job, process.hProcess);
    ResumeThread(process.hThread);
    CloseHandle(process.hThread);
}

ProcessGroup::~ProcessGroup() { force_end(); }

QByteArray ProcessGroup::output() const {
    QFile file(handles_->output.fileName());
    return file.open(QIODevice::ReadOnly) ? file.read(4096) : QByteArray();
}

bool ProcessGroup::is_leader_running() { return WaitForSingleObject(handles_->process, 0) == WAIT_TIMEOUT; }

void ProcessGroup::ask_to_end() {
    // A program without a window has nothing to be asked through; the wait that follows lets a browser finish that is
    // closing already.
}

void ProcessGroup::force_end() { TerminateJobObject(handles_->job, 1); }

bool ProcessGroup::is_running(qint64 pid) {
    const HANDLE process = OpenProcess(SYNCHRONIZE, FALSE, static_cast<DWORD>(pid));
    if (!process) return false;
    const bool running = WaitForSingleObject(process, 0) == WAIT_TIMEOUT;
    CloseHandle(process);
    return running;
}

}  // namespace webdriver
