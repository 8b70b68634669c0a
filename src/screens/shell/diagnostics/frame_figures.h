#pragma once

#include <QColor>
#include <QList>
#include <QObject>
#include <QtQml/qqmlregistration.h>

struct FrameSample
{
    qint64 end = 0;                         // µs
    double build = 0;                       // ms: the scene is brought up to date
    double raster = 0;                      // ms: it is drawn
};

struct FrameLine
{
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(QString text MEMBER text CONSTANT)
    Q_PROPERTY(QColor color MEMBER color CONSTANT)

public:
    QString text;
    QColor color;

    bool operator==(const FrameLine &) const = default;
};

// What the frames of the last seconds say of a window.
struct FrameFigures
{
    int frames = 0;
    double rate = 0;                        // a second
    double refreshRate = 60;                // of the screen
    double averageBuild = 0, longestBuild = 0;
    double averageRaster = 0, longestRaster = 0;
    int late = 0;                           // took more than two frames' time

    static FrameFigures of(const QList<FrameSample> &samples, double refreshRate);
    QList<FrameLine> lines() const;
};

FrameLine memoryLine(qint64 bytes);
FrameLine tickersLine(int running);
