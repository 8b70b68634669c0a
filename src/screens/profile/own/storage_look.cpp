/*
 * Turns a storage quota into texts, a bar's share and two warning flags: 85 percent gives 0.85 and
 * `isTight`, 120 is capped at 1, and no quota gives the defaults.
 */
#include "storage_look.h"

#include "texts/interface_text.h"

StorageLook StorageLook::of(const std::optional<StorageQuota> &quota)
{
    if (!quota)
        return {};
    return {.use = fixedText<"ownStorageUse">().arg(quota->usedFormatted(), quota->limitFormatted()),
            .percent = quota->percentFormatted(),
            .share = std::clamp(quota->percent / 100, 0.0, 1.0),
            .isTight = quota->percent > 80,
            .isNearlyFull = quota->percent > 90};
}
