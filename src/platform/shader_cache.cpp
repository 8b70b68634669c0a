#include "shader_cache.h"

#include <QFile>

#include <fcntl.h>
#include <filesystem>

namespace {

bool hasRoom(const QString &folder)
{
    constexpr std::uintmax_t littleRoom = 100 << 20;
    std::error_code failure;                                // the folder itself may have found no room
    const auto space = std::filesystem::space(folder.toStdString(), failure);
    return !failure && space.available >= littleRoom;
}

// The driver's list of shaders has holes, which it fills through memory. They get their room now: the disk may fill up
// while the program runs.
bool isListWhole(const QString &folder)
{
    QFile list(folder + QStringLiteral("/mesa_shader_cache/index"));
    return !list.open(QIODevice::ReadWrite | QIODevice::ExistingOnly) || list.size() == 0
        || posix_fallocate(list.handle(), 0, list.size()) == 0;
}

} // namespace

void keepShadersOnlyWithRoom(const QString &cacheHome)
{
    const QString folder = qEnvironmentVariable("MESA_SHADER_CACHE_DIR", cacheHome);
    if (hasRoom(folder) && isListWhole(folder))
        return;
    qputenv("MESA_SHADER_CACHE_DISABLE", "true");
    qputenv("QT_DISABLE_SHADER_DISK_CACHE", "1");
}
