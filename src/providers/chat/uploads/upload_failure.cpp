#include "upload_failure.h"

#include "services/media/media_tools.h"
#include "services/transport/refusal.h"
#include "texts/interface_text.h"
#include "utils/json.h"
#include "utils/waiting.h"

namespace {

UploadFailure::Kind kindOf(TransportException::Kind kind)
{
    switch (kind) {
    case TransportException::TimedOut:
    case TransportException::Refused:
    case TransportException::Closed:
    case TransportException::HostNotFound:
    case TransportException::Other:
        return UploadFailure::NoLink;
    case TransportException::Tls:
    case TransportException::BadAnswer:
        return UploadFailure::BadLink;
    case TransportException::Cancelled:
        break;
    }
    return UploadFailure::Other;
}

} // namespace

UploadFailure UploadFailure::of(std::exception_ptr error)
{
    try {
        std::rethrow_exception(error);
    } catch (const AccountSwitchedException &switched) {
        return {Abandoned, switched.message, {}, {}};
    } catch (const ApiException &refusal) {
        return {Refused, refusal.message, refusal.status, json::text(refusal.body.value_or(QJsonObject())["code"])};
    } catch (const TransportException &failure) {
        return {kindOf(failure.kind), QString::fromUtf8(failure.what()), {}, {}};
    } catch (const TimeLimitExceeded &failure) {
        return {NoLink, QString::fromUtf8(failure.what()), {}, {}};
    } catch (const DamagedVideo &failure) {
        return {Unusable, QString::fromUtf8(failure.what()), {}, {}};
    } catch (const MissingFile &) {
        return {Unusable, fixedText<"unsentFileIsGone">(), {}, {}};
    } catch (const UploadFileError &failure) {
        return {Unusable, fixedText<"uploadError">().arg(QString::fromUtf8(failure.what())), {}, {}};
    } catch (const std::exception &failure) {
        return {Other, QString::fromUtf8(failure.what()), {}, {}};
    } catch (...) {
        return {Other, QStringLiteral("unknown"), {}, {}};
    }
}

bool UploadFailure::isPassing() const
{
    return kind == NoLink || kind == BadLink || (status && *status >= 400 && !isLastingRefusal(status));
}

bool UploadFailure::isStorageFull() const
{
    return status == 413 || (status == 422 && text.contains(u"хранилищ"));
}

bool UploadFailure::isVoiceRefusal() const
{
    return status == 422 && code == u"voice_not_allowed";
}
