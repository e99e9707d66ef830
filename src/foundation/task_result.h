#pragma once

#include <QMetaType>
#include <QString>

#include <exception>
#include <utility>
#include <variant>

/// What went wrong in a task, told to the one who started it.
struct TaskError {
    enum Kind {
        Unexpected,  ///< nobody foresaw it
        Cancelled,   ///< the work ended early because it was told to

        File,        ///< the disk or the system failed
        Permission,  ///< the folder takes no files
        Content,     ///< a file holds nothing that can be used, or would

        KeyRefused,       ///< by a web service, and so on
        ServiceDisabled,  ///< the key is good, but not for this service
        QuotaUsedUp,
        TooManyRequests,
        BadRequest,
        ServiceTrouble,
        UnreadableReply,
        Unreachable,     ///< there was no connection
        ConnectionLost,  ///< there was one, and it failed
        TimedOut
    };

    Kind kind = Unexpected;
    QString message;
    QString words = {};  ///< why, as somebody else told it, such as a web service
};
Q_DECLARE_METATYPE(TaskError)

/// Ends background work that knows why it fails. The message is for the user.
class TaskFailure : public std::exception {
public:
    TaskFailure(TaskError::Kind kind, const QString& message, const QString& words = {})
        : error_{kind, message, words}, utf8_(message.toUtf8()) {}

    const TaskError& error() const { return error_; }
    const char* what() const noexcept override { return utf8_.constData(); }

private:
    TaskError error_;
    QByteArray utf8_;
};

/// The end of background work: its value, or why there is none. TaskResult<> is for work that gives nothing back.
template <typename Value = std::monostate>
class TaskResult {
public:
    explicit TaskResult(Value value) : end_(std::in_place_index<0>, std::move(value)) {}
    explicit TaskResult(TaskError error) : end_(std::in_place_index<1>, std::move(error)) {}

    explicit operator bool() const { return end_.index() == 0; }
    const Value& operator*() const& { return std::get<0>(end_); }
    Value&& operator*() && { return std::get<0>(std::move(end_)); }
    const Value* operator->() const { return &std::get<0>(end_); }
    const TaskError& error() const { return std::get<1>(end_); }

private:
    std::variant<Value, TaskError> end_;
};
