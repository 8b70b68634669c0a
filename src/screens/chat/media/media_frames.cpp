#include "media_frames.h"

#include "utils/debug_log_service.h"

#include <QSet>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

constexpr double squareTolerance = 0.03;
constexpr double flattest = 0.25, highest = 2.2;            // height / width
constexpr double unknownPicture = 4.0 / 3;
constexpr double unknownFilm = 0.5625;      // most are taken with a telephone
constexpr double mostDeviation = 0.15;      // of the service's size from the picture's own

bool isSquare(double ratio) { return std::abs(ratio - 1) < squareTolerance; }

bool isTold(const Attachment &file) { return file.width.value_or(0) >= 1 && file.height.value_or(0) >= 1; }
double toldRatio(const Attachment &file) { return double(*file.width) / *file.height; }
bool isOnItsSide(const Attachment &file, double seen) { return (toldRatio(file) < 1) != (seen < 1); }

QString sizeText(const Attachment &file)
{
    return u"%1x%2"_s.arg(file.width ? QString::number(*file.width) : u"-"_s, file.height ? QString::number(*file.height) : u"-"_s);
}

void logOnce(const Attachment &file, const std::optional<double> &seen)
{
    static QSet<qint64> s_logged;
    if (s_logged.contains(file.id))
        return;
    s_logged.insert(file.id);
    const auto yesNo = [](bool is) { return is ? u"true"_s : u"false"_s; };
    DebugLogService::chat(u"img frame: att=%1 server=%2 decoded=%3 thumb=%4 blur=%5"_s
                              .arg(QString::number(file.id), sizeText(file), seen ? QString::number(*seen, 'f', 3) : u"-"_s,
                                   yesNo(!file.thumbnail.isEmpty()), yesNo(!file.blurHash.isEmpty())));
}

// Height / width
double shapeOf(const Attachment &file, std::optional<double> seen)
{
    const double told = double(*file.height) / *file.width;
    if (seen && !isSquare(told) && isSquare(*seen)) {
        DebugLogService::chat(u"img aspect: square decode ignored (server %1) %2"_s.arg(sizeText(file), file.cacheKey()));
        seen.reset();
    }
    if (!seen)
        return told;
    if (isOnItsSide(file, *seen)) {
        DebugLogService::chat(u"img aspect: EXIF flip, decode wins (server %1, decoded %2) %3"_s
                                  .arg(sizeText(file), QString::number(*seen, 'f', 2), file.cacheKey()));
        return 1 / *seen;
    }
    const double deviation = std::abs(told - 1 / *seen) * *seen;
    if (deviation <= mostDeviation)
        return told;
    DebugLogService::chat(u"img aspect: server %1 off by %2%, decode wins %3"_s
                              .arg(sizeText(file), QString::number(qRound(deviation * 100)), file.cacheKey()));
    return 1 / *seen;
}

} // namespace

std::optional<double> MediaFrames::seenRatio(const Attachment &file) const
{
    const QString keys[] = {file.path.isEmpty() ? QString() : file.cacheKey(), file.thumbnailCacheKey(), file.thumbnailUrl(),
                            file.path.isEmpty() ? QString() : file.fullUrl()};
    for (const QString &key : keys) {
        const auto ratio = key.isEmpty() ? std::nullopt : shapes.get(key);
        if (ratio && *ratio > 0)
            return ratio;
    }
    return {};
}

qreal MediaFrames::height(const Attachment &file, qreal width) const
{
    const auto seen = seenRatio(file);
    logOnce(file, seen);
    if (!isTold(file) && !seen)
        return width / unknownPicture;
    const double shape = isTold(file) ? shapeOf(file, seen) : 1 / *seen;
    return std::clamp(shape, flattest, highest) * width;
}

qreal MediaFrames::filmHeight(const Attachment &file, qreal width) const
{
    const auto seen = seenRatio(file);
    const bool isSent = !file.path.isEmpty();               // until then its own picture stands there, and comes soon
    double ratio = seen.value_or(isSent ? unknownFilm : unknownPicture);
    if (isTold(file) && (!seen || !isOnItsSide(file, *seen)))
        ratio = toldRatio(file);
    return std::clamp(1 / ratio, flattest, highest) * width;
}

void MediaFrames::learnFilm(const Attachment &file, double ratio) const
{
    const bool isNews = isTold(file) ? isOnItsSide(file, ratio) : !seenRatio(file);
    if (isNews && !file.path.isEmpty())
        shapes.put(file.cacheKey(), ratio);
}
