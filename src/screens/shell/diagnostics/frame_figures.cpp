/*
 * Sums up frame samples into averages, maxima, late frames and a rate, then words them as coloured
 * lines. FrameFigures::of() does the arithmetic and lines() the wording; memory and animation
 * counts get lines of their own.
 */
#include "frame_figures.h"

#include "texts/interface_text.h"

namespace {

const QColor good(0x32, 0xD7, 0x4B), middling(0xFF, 0xB3, 0x40), bad(0xFF, 0x45, 0x3A), plain(0xE5, 0xE5, 0xEA);

QColor colorOf(double time, double refreshRate)
{
    // At 60 Hz the budget is about 16.7 ms: 10 ms is good, 20 ms middling and 34 ms bad.
    const double budget = 1000 / refreshRate;
    return time < budget ? good : time >= 2 * budget ? bad : middling;
}

QString rounded(double number, int decimals = 0)
{
    return QString::number(number, 'f', decimals);
}

} // namespace

FrameFigures FrameFigures::of(const QList<FrameSample> &samples, double refreshRate)
{
    FrameFigures figures{.frames = int(samples.size())};
    // A rate of 0, from an unknown screen, leaves the default of 60.
    if (refreshRate > 0)
        figures.refreshRate = refreshRate;
    if (samples.isEmpty())
        return figures;
    for (const FrameSample &sample : samples) {
        figures.averageBuild += sample.build / samples.size();
        figures.averageRaster += sample.raster / samples.size();
        figures.longestBuild = std::max(figures.longestBuild, sample.build);
        figures.longestRaster = std::max(figures.longestRaster, sample.raster);
        figures.late += sample.build + sample.raster > 2000 / figures.refreshRate;
    }
    const qint64 span = (samples.last().end - samples.first().end) / 1000;      // ms
    // 120 frames over 2000 ms give 60 a second. A span of 300 ms or less is too short to divide
    // by, so the 3 s that FrameMeter remembers are used.
    figures.rate = samples.size() / (span > 300 ? span / 1000.0 : 3);
    return figures;
}

QList<FrameLine> FrameFigures::lines() const
{
    if (frames < 3)
        return {{fixedText<"framesStill">(), good}};
    return {{fixedText<"framesRate">().arg(rounded(rate), rounded(refreshRate)), plain},
            {fixedText<"framesBuild">().arg(rounded(averageBuild, 1), rounded(longestBuild)), colorOf(averageBuild, refreshRate)},
            {fixedText<"framesRaster">().arg(rounded(averageRaster, 1), rounded(longestRaster)), colorOf(averageRaster, refreshRate)},
            {fixedText<"framesJank">().arg(late).arg(frames), late > 0 ? bad : good}};
}

FrameLine memoryLine(qint64 bytes)
{
    // Bytes to MiB: 209715200 becomes 200.
    return {fixedText<"framesMemory">().arg(bytes >> 20), plain};
}

FrameLine tickersLine(int running)
{
    return {fixedText<"framesTickers">().arg(running), running > 0 ? middling : good};
}
