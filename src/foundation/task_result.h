#pragma once

#include <QMetaType>
#include <QString>

#include <exception>
#include <utility>
#include <variant>

/// Error of a background task, as reported to the code that started it.
struct TaskError {
    enum Kind {
        Unexpected,  ///< exception other than a TaskFailure
        Cancelled,   ///< cancelled by the user or at shutdown

        File,        ///< file or folder that could not be read or changed
        Permission,  ///< no permission to create files in the target folder
        Content,     ///< file with unusable content, or no usable content for a new file

        KeyRejected,      ///< API key rejected by a web service
        ServiceDisabled,  ///< valid API key with which the service can't be used
        QuotaExceeded,
        TooManyRequests,
        BadRequest,
        ServiceFailure,
        InvalidResponse,
        Unreachable,     ///< no connection could be established
        ConnectionLost,  ///< no complete response for any other reason, such as an invalid certificate
        TimedOut
    };

    Kind kind = Unexpected;
    QString message;
    QString raw_message = {};  ///< original error message, such as that of a web service
};
Q_DECLARE_METATYPE(TaskError)

/// Exception for known errors in background work, with a message for the user.
class TaskFailure : public std::exception {
public:
    TaskFailure(TaskError::Kind kind, const QString& message, const QString& raw_message = {})
        : error_{kind, message, raw_message}, utf8_(message.toUtf8()) {}

    const TaskError& error() const { return error_; }
    const char* what() const noexcept override { return utf8_.constData(); }

private:
    TaskError error_;
    QByteArray utf8_;
};

/// Result of background work: its value or an error. Work without a return value has a TaskResult<>.
template <typename Value = std::monostate>
class TaskResult {
public:
    explicit TaskResult(Value value) : result_(std::in_place_index<0>, std::move(value)) {}
    explicit TaskResult(TaskError error) : result_(std::in_place_index<1>, std::move(error)) {}

    explicit operator bool() const { return result_.index() == 0; }
    const Value& operator*() const& { return std::get<0>(result_); }
    Value&& operator*() && { return std::get<0>(std::move(result_)); }
    const Value* operator->() const { return &std::get<0>(result_); }
    const TaskError& error() const { return std::get<1>(result_); }

private:
    std::variant<Value, TaskError> result_;
};
