#include "failure_words.h"

#include "api_exception.h"
#include "texts/interface_text.h"
#include "utils/json.h"

QString failureWords(const std::exception &failure)
{
    const auto *silence = dynamic_cast<const TransportException *>(&failure);
    if (silence && silence->kind != TransportException::BadAnswer)
        return fixedText<"noServer">();
    if (silence || dynamic_cast<const JsonError *>(&failure))
        return fixedText<"storyServerError">();
    return QString::fromUtf8(failure.what());
}
