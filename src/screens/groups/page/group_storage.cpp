/*
 * Turns the service's answer about storage, whose keys and units vary, into bytes, and those into
 * a text and a fraction from 0 to 1. Figures missing from the answer are taken from the chat, and
 * a missing limit at last from usualLimit.
 */
#include "group_storage.h"

#include "models/chat.h"
#include "texts/interface_text.h"
#include "utils/json.h"
#include "utils/size_text.h"

#include <cmath>

namespace {

using Keys = std::initializer_list<const char *>;

constexpr qint64 megabyte = 1024 * 1024;
constexpr qint64 usualLimit = 1024 * megabyte;

// The order of the keys is their priority: the first that holds a strict number wins, and the
// others aren't looked at.
std::optional<double> firstNumber(const QJsonObject &answer, Keys keys)
{
    for (const char *key : keys) {
        if (const auto number = json::strictNumber(answer[QLatin1String(key)]))
            return number;
    }
    return std::nullopt;
}

// Clamps before the cast, because converting a double beyond the range of qint64 is undefined.
qint64 whole(double number)
{
    constexpr double largest = 1e18;        // two of them can still be added
    return qint64(std::clamp(number, -largest, largest));
}

// Keys in bytes go before keys in megabytes; 1.5 megabytes become 1572864 bytes.
std::optional<qint64> bytesIn(const QJsonObject &answer, Keys ofBytes, Keys ofMegabytes)
{
    if (const auto bytes = firstNumber(answer, ofBytes))
        return whole(*bytes);
    if (const auto megabytes = firstNumber(answer, ofMegabytes))
        return whole(std::round(*megabytes * megabyte));
    return std::nullopt;
}

} // namespace

std::optional<StorageFigures> StorageFigures::fromJson(const QJsonObject &answer)
{
    const auto used = bytesIn(answer, {"used", "used_bytes", "storage_used"}, {"used_mb", "storage_used_mb"});
    if (!used)
        return std::nullopt;
    auto limit = bytesIn(answer, {"limit", "limit_bytes", "storage_limit"}, {"limit_mb", "storage_limit_mb"});
    // Only a missing limit is worked out from the free space: 300 used and 700 free make 1000.
    if (const auto free = firstNumber(answer, {"free"}); free && !limit)
        limit = *used + whole(*free);
    return StorageFigures{*used, limit};
}

GroupStorage GroupStorage::of(const Chat &group, const std::optional<StorageFigures> &fetched)
{
    const qint64 used = fetched ? fetched->used : group.storageUsed.value_or(0);
    // The limit falls back separately from the use, so an answer with only the use still gets the
    // chat's limit.
    const qint64 limit = fetched && fetched->limit ? *fetched->limit : group.storageLimit.value_or(usualLimit);
    // A limit below 1 gives 0 instead of a division by zero; use beyond the limit stays at 1.
    return {.text = fixedText<"groupStorageUse">().arg(size_text::russianStorage(used), size_text::russianStorage(limit)),
            .fraction = limit < 1 ? 0 : std::clamp(double(used) / double(limit), 0.0, 1.0)};
}
