#include "story_upload_failure.h"

#include "services/media/media_tools.h"
#include "services/transport/api_exception.h"
#include "texts/interface_text.h"

using namespace Qt::Literals::StringLiterals;

namespace {

bool containsAny(const QString &text, std::initializer_list<const char *> words)
{
    return std::ranges::any_of(words, [&text](const char *word) { return text.contains(QLatin1String(word), Qt::CaseInsensitive); });
}

// Of a failure only its text is stored: by these words it is known again.
QString nameOf(TransportException::Kind kind)
{
    switch (kind) {
    case TransportException::TimedOut: return u"TimeoutException"_s;
    case TransportException::Tls: return u"HandshakeException"_s;
    case TransportException::BadAnswer: return u"FormatException"_s;
    case TransportException::Cancelled: return u"ClientException"_s;
    default: return u"SocketException"_s;
    }
}

QString friendlyText(const QString &cause)
{
    if (containsAny(cause, {"must not be greater"}) && containsAny(cause, {"kilobytes"}))
        return fixedText<"storyVideoTooLarge">();
    if (containsAny(cause, {"connection closed", "network is unreachable", "socketexception"}))
        return fixedText<"storyNoConnection">();
    if (containsAny(cause, {"rate limit", "too many requests"}))
        return fixedText<"storyTooOften">();
    return cause;
}

} // namespace

StoryUploadFailure StoryUploadFailure::of(const std::exception &error)
{
    QString cause = QString::fromUtf8(error.what());
    if (const auto *silence = dynamic_cast<const TransportException *>(&error))
        cause.prepend(nameOf(silence->kind) + ": "_L1);
    const auto *refusal = dynamic_cast<const ApiException *>(&error);
    const bool isPermanent = refusal ? QList{401, 403, 413, 422, 429}.contains(refusal->status.value_or(0))
                                     : dynamic_cast<const DamagedVideo *>(&error) != nullptr;
    return {cause, friendlyText(cause), isPermanent};
}

bool StoryUploadFailure::isTransient(const QString &text)
{
    return text == fixedText<"storyNoConnection">()
        || containsAny(text, {"socketexception", "timeoutexception", "handshakeexception", "clientexception", "formatexception",
                              "proxy error", "connection closed", "connection reset", "failed host lookup",
                              "network is unreachable", "software caused connection abort"});
}

QString StoryUploadFailure::forTheUser(const QString &text)
{
    if (containsAny(text, {"formatexception", "proxy error"}))
        return fixedText<"storyNotUploaded">();
    return isTransient(text) ? fixedText<"storyNoConnection">() : text;
}
