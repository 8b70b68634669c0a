#include "video_compressor.h"

#include "texts/interface_text.h"
#include "utils/debug_log_service.h"

#include <QFileInfo>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;
using std::chrono::milliseconds;

namespace {

constexpr qint64 megabyte = 1024 * 1024;
constexpr VideoTranscoder::Quality smallest{{640, 480}, 24}, last{{640, 480}, 20};
constexpr VideoTranscoder::Quality ofStories{{1280, 720}, 30, 6};        // a minute of it stays below 50 MB

QString sizeText(qint64 bytes)
{
    return bytes >= megabyte ? QString::number(double(bytes) / megabyte, 'f', 1) + " MB"_L1
                             : QString::number(double(bytes) / 1024, 'f', 0) + " KB"_L1;
}

double bytesPerSecond(qint64 size, milliseconds duration)
{
    return double(size) * 1000 / double(duration.count());
}

void discard(const QString &path)
{
    if (!path.isNull())
        QFile::remove(path);
}

// It may never have been fetched whole; a slide that stands still is as small.
bool isSuspicious(qint64 size, milliseconds duration)
{
    return duration > 2s && size < 100 * 1024 && bytesPerSecond(size, duration) < 20 * 1024;
}

VideoTranscoder::Quality qualityFor(qint64 size, bool circle)
{
    if (circle)
        return {{640, 480}, 30};
    if (size < 10 * megabyte)
        return {{1280, 720}, 30};
    return size < 30 * megabyte ? VideoTranscoder::Quality{{960, 540}, 24} : smallest;
}

QString smallerOf(const QString &copy, const QString &original, bool isFirst)
{
    const qint64 size = QFileInfo(copy).size(), originalSize = QFileInfo(original).size();
    if (size < originalSize) {
        DebugLogService::upload((isFirst ? u"CHAT compress OUT=LIGHT size="_s : u"STORY compress OUT=COMPRESSED size="_s) + sizeText(size));
        return copy;
    }
    DebugLogService::upload(isFirst ? u"CHAT compress OUT=ORIGINAL (lc bigger %1 >= %2)"_s.arg(sizeText(size), sizeText(originalSize))
                                    : u"STORY compress OUT=ORIGINAL (compressed bigger)"_s);
    QFile::remove(copy);
    return original;
}

int megabitsFor(qint64 size, bool circle)
{
    if (circle || size >= 50 * megabyte)
        return 2;
    return size < 5 * megabyte ? 5 : size < 20 * megabyte ? 4 : 3;
}

int megabitsForStory(milliseconds duration)
{
    return duration <= 0ms ? 5 : duration <= 10s ? 6 : duration <= 30s ? 5 : 4;
}

} // namespace

QCoro::Task<QString> VideoCompressor::compress(QString path, bool circle, MediaTools::Progress progress)
{
    return wholeVideo(path, circle ? Mode::circle : Mode::chat, progress);
}

QCoro::Task<QString> VideoCompressor::compressStory(QString path, std::optional<VideoTrim> trim, MediaTools::Progress progress)
{
    return trim && trim->length() > 0ms ? trimmedCopy(path, *trim, progress) : wholeVideo(path, Mode::story, progress);
}

QCoro::Task<QString> VideoCompressor::trimmedCopy(QString path, VideoTrim trim, MediaTools::Progress progress)
{
    const Turn run = m_runs.current();
    co_await examine(path, Mode::story);
    const bool isUsable = trim.length() >= 4500ms;          // no story is shorter than 5 s
    const std::optional<VideoTrim> part = isUsable ? std::optional(trim) : std::nullopt;
    QString copy;
    if (run.isCurrent())
        copy = co_await transcode(path, ofStories, trim.length(), progress, part);
    if (copy.isNull() || !run.isCurrent()) {
        DebugLogService::error(u"STORY compress null after retry — refusing (trim active, original is full source)"_s);
        discard(copy);
        throw DamagedVideo(fixedText<"storyNotCompressed">().toStdString());
    }
    const QString flaw = co_await flawOf(copy, trim.length());
    if (!flaw.isNull()) {
        DebugLogService::error(u"STORY compress BROKEN: %1 — refusing (trim active)"_s.arg(flaw));
        discard(copy);
        throw DamagedVideo(fixedText<"storySpoiltByCompression">().toStdString());
    }
    DebugLogService::upload(u"STORY compress OUT=COMPRESSED size="_s + sizeText(QFileInfo(copy).size()));
    co_return copy;
}

QCoro::Task<QString> VideoCompressor::wholeVideo(QString path, Mode mode, MediaTools::Progress progress)
{
    const Turn run = m_runs.current();
    const QString copy = co_await smallerCopy(path, mode, progress);
    if (mode == Mode::circle || copy != path || !run.isCurrent())
        co_return copy;
    const QString untagged = co_await copyWithoutTags(path);
    co_return untagged.isNull() ? path : untagged;
}

QCoro::Task<milliseconds> VideoCompressor::examine(QString path, Mode mode)
{
    const Turn run = m_runs.current();
    const qint64 size = QFileInfo(path).size();
    const std::optional<VideoTranscoder::Info> info = co_await m_transcoder.getMediaInfo(path);
    const milliseconds duration = info ? info->duration : 0ms;
    const QLatin1String label = mode == Mode::circle ? "CIRCLE"_L1 : mode == Mode::story ? "STORY"_L1 : "VIDEO"_L1;
    DebugLogService::upload(u"%1 compress IN size=%2 dur=%3ms res=%4x%5"_s.arg(label, sizeText(size))
                                .arg(duration.count()).arg(info ? info->size.width() : 0).arg(info ? info->size.height() : 0));
    if (isSuspicious(size, duration) && run.isCurrent())
        co_await checkWhole(path, size, duration);
    co_return duration;
}

QCoro::Task<QString> VideoCompressor::transcode(QString path, VideoTranscoder::Quality quality, milliseconds duration,
                                                MediaTools::Progress progress, std::optional<VideoTrim> trim)
{
    const Turn run = m_runs.current();
    const QString copy = co_await m_transcoder.compress(path, quality, duration, progress, trim);
    if (!copy.isNull() || !run.isCurrent())
        co_return copy;
    DebugLogService::error(u"STORY compress null on pass 1 — retrying at 480p@20fps"_s);
    co_return co_await m_transcoder.compress(path, last, duration, progress, trim);
}

// Or the video itself
QCoro::Task<QString> VideoCompressor::smallerCopy(QString path, Mode mode, MediaTools::Progress progress)
{
    const Turn run = m_runs.current();
    const bool circle = mode == Mode::circle, isStory = mode == Mode::story;
    const qint64 size = QFileInfo(path).size();
    const milliseconds duration = co_await examine(path, mode);
    if (circle ? size <= 20 * megabyte : size < megabyte) {
        DebugLogService::upload(circle ? u"CIRCLE compress OUT=AS_RECORDED (%1)"_s.arg(sizeText(size))
                                       : u"STORY compress OUT=SKIP_ORIGINAL (under %1)"_s.arg(sizeText(megabyte)));
        co_return path;
    }

    if (!run.isCurrent())
        co_return path;
    const VideoTranscoder::Quality good{.megabits = isStory ? megabitsForStory(duration) : megabitsFor(size, circle)};
    const QString light = co_await m_transcoder.compress(path, good, duration, progress);
    const QString lightFlaw = co_await flawOf(light, duration);
    if (lightFlaw.isNull())
        co_return smallerOf(light, path, true);
    discard(light);
    if (!run.isCurrent())
        co_return path;
    DebugLogService::error(u"CHAT compress BROKEN: %1 — with less quality"_s.arg(lightFlaw));
    const VideoTranscoder::Quality quality = isStory ? ofStories : qualityFor(size, circle);
    QString copy = co_await transcode(path, quality, duration, progress);
    const QString flaw = co_await flawOf(copy, duration);
    if (!flaw.isNull()) {
        DebugLogService::error(copy.isNull() ? u"STORY compress null after retry — using original (no trim)"_s
                                             : u"STORY compress BROKEN: %1 — using original (no trim)"_s.arg(flaw));
        discard(copy);
        co_return path;
    }
    if (mode == Mode::chat && QFileInfo(copy).size() > 10 * megabyte && quality.box != smallest.box && run.isCurrent())
        copy = co_await compressAgain(copy, duration);
    co_return smallerOf(copy, path, false);
}

// What breaks off is of no use to anybody.
QCoro::Task<> VideoCompressor::checkWhole(QString path, qint64 size, milliseconds duration)
{
    const bool isWhole = co_await m_transcoder.canBeRead(path);
    if (isWhole)
        co_return;
    DebugLogService::error(u"STORY source corrupted: size=%1 dur=%2ms — abort"_s.arg(sizeText(size)).arg(duration.count()));
    const QString seconds = QString::number(double(duration.count()) / 1000, 'f', 0);
    throw DamagedVideo(fixedText<"brokenVideo">().arg(sizeText(size), seconds).toStdString());
}

QCoro::Task<QString> VideoCompressor::compressAgain(QString copy, milliseconds duration)
{
    const QString second = co_await m_transcoder.compress(copy, smallest, duration, nullptr);
    const bool isSmaller = !second.isNull() && QFileInfo(second).size() < QFileInfo(copy).size();
    discard(isSmaller ? copy : second);
    co_return isSmaller ? second : copy;
}

QCoro::Task<QString> VideoCompressor::flawOf(QString copy, milliseconds expected)
{
    if (copy.isNull())
        co_return u"no output"_s;
    const std::optional<VideoTranscoder::Info> info = co_await m_transcoder.getMediaInfo(copy, 180s);     // a busy machine spoils nothing
    if (!info || info->duration < 1ms)
        co_return u"probe failed/zero"_s;
    if (expected > 2s && info->duration < expected / 2 && info->duration < 2s)
        co_return u"too short (%1ms vs expected %2ms)"_s.arg(info->duration.count()).arg(expected.count());
    const qint64 size = QFileInfo(copy).size();
    if (expected > 2s && size < 50 * 1024 && bytesPerSecond(size, expected) < 10 * 1024)
        co_return u"too small (%1B for %2ms)"_s.arg(size).arg(expected.count());
    co_return QString();
}

void VideoCompressor::cancelCompression()
{
    m_runs.next();
    m_transcoder.cancel();
}

QCoro::Task<std::optional<QSize>> VideoCompressor::probeDisplaySize(QString path)
{
    const std::optional<VideoTranscoder::Info> info = co_await m_transcoder.getMediaInfo(path);
    co_return info && !info->size.isEmpty() ? std::optional(info->size) : std::nullopt;
}
