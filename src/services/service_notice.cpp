#include "services/service_notice.h"

using namespace Qt::StringLiterals;

namespace {

/// Returns a notice that explains a common error and what the user can do. For other errors, it contains the error's
/// own message.
ServiceNotice notice_for(const TaskError& error) {
    const QString unexpected = u"An Unexpected Error Occurred"_s;
    const QString unable = u"We were unable to complete the translation request."_s;
    switch (error.kind) {
        case TaskError::QuotaExceeded:
            return {u"Daily Usage Limit Reached"_s,
                    u"You have used your free translation quota for today (50 requests)."_s,
                    u"This is not an issue with the program. Your quota will automatically reset tomorrow. Please try "
                    "again later."_s};
        case TaskError::TooManyRequests:
            return {u"Too Many Requests"_s, u"You have reached Google's per-minute request limit."_s,
                    u"Please try again in a minute."_s};
        case TaskError::KeyRejected:
        case TaskError::ServiceDisabled:
            return {u"API Key Problem"_s, u"Access was denied by Google."_s,
                    u"Please ensure your API key in the settings page is correct, and that the 'Generative Language "
                    "API' is enabled in your Google Cloud account."_s};
        case TaskError::Unreachable:
            return {unexpected, unable,
                    u"Please check your internet connection and try again. If the problem persists, there may be a "
                    "temporary issue with Google's servers."_s};
        default:
            return {unexpected, unable, error.message};
    }
}

}  // namespace

ServiceNotice gemini_failure(const TaskError& error) {
    ServiceNotice notice = notice_for(error);
    notice.is_warning = true;
    if (!error.raw_message.isEmpty()) notice.details += u"\n\nGoogle's answer: "_s + error.raw_message;
    return notice;
}
