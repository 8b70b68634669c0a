#include "failure_words.h"

#include "api_exception.h"
#include "texts/interface_text.h"
#include "utils/json.h"

QString failureWords(const std::exception &failure)
{
    const auto *silence = dynamic_cast<const TransportException *>(&failure);
    if (silence && silence->kind != TransportException::BadAnswer)
        return fixedText<"noServer">();
    const auto *refusal = dynamic_cast<const ApiException *>(&failure);
    if (silence || (refusal && refusal->message.isEmpty()) || dynamic_cast<const JsonError *>(&failure))
        return fixedText<"serverError">();
    return QString::fromUtf8(failure.what());
}
