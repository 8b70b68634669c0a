#include "call_settings.h"

#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

namespace {

bool enabledUnlessRefused(const QJsonObject &json, const char *key)
{
    const QJsonValue value = json::firstOf(json, {key});
    if (!value.isUndefined() && !value.isBool())
        throw JsonError(u"\"%1\" is neither true nor false"_s.arg(QLatin1String(key)));
    return value.toBool(true);
}

} // namespace

CallSettings CallSettings::fromJson(const QJsonObject &json)
{
    return {enabledUnlessRefused(json, "video_enabled"), enabledUnlessRefused(json, "audio_enabled"),
            json::flag(json["incoming_calls_disabled"_L1])};
}

QJsonObject CallSettings::toJson() const
{
    return {
        {"video_enabled"_L1, videoEnabled},
        {"audio_enabled"_L1, audioEnabled},
        {"incoming_calls_disabled"_L1, incomingCallsDisabled},
    };
}
