#include "animation.h"

#include "bytes.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include <cmath>

namespace standin {

namespace {

QJsonObject fixed(const QJsonValue &value) { return {{"a", 0}, {"k", value}}; }

QJsonObject keyframes(const QList<std::pair<int, QJsonArray>> &stops)
{
    QJsonArray frames;
    const QJsonObject ease{{"x", QJsonArray{0.4}}, {"y", QJsonArray{0.4}}};
    for (const auto &[time, value] : stops)
        frames << QJsonObject{{"t", time}, {"s", value}, {"i", ease}, {"o", ease}};
    return {{"a", 1}, {"k", frames}};
}

QJsonArray colour(int number)
{
    const double hue = number * 0.61803 * 2 * M_PI;
    return {0.6 + 0.4 * std::cos(hue), 0.6 + 0.4 * std::cos(hue - 2.1), 0.6 + 0.4 * std::cos(hue + 2.1), 1};
}

QJsonObject disc(int index, int size, const QJsonArray &fill, const QJsonObject &scale)
{
    const QJsonObject place{{"o", fixed(100)}, {"r", fixed(0)}, {"p", fixed(QJsonArray{256, 256, 0})},
                            {"a", fixed(QJsonArray{0, 0, 0})}, {"s", scale}};
    const QJsonObject still{{"ty", "tr"}, {"p", fixed(QJsonArray{0, 0})}, {"a", fixed(QJsonArray{0, 0})},
                            {"s", fixed(QJsonArray{100, 100})}, {"r", fixed(0)}, {"o", fixed(100)}};
    const QJsonObject ellipse{{"ty", "el"}, {"p", fixed(QJsonArray{0, 0})}, {"s", fixed(QJsonArray{size, size})}};
    const QJsonObject paint{{"ty", "fl"}, {"c", fixed(fill)}, {"o", fixed(100)}, {"r", 1}};
    const QJsonObject group{{"ty", "gr"}, {"it", QJsonArray{ellipse, paint, still}}};
    return {{"ddd", 0}, {"ind", index}, {"ty", 4}, {"nm", "disc"}, {"sr", 1}, {"ks", place}, {"ao", 0},
            {"shapes", QJsonArray{group}}, {"ip", 0}, {"op", 60}, {"st", 0}, {"bm", 0}};
}

}

QByteArray lottie(int number)
{
    const QJsonObject swell = keyframes({{0, {40, 40, 100}}, {20, {110, 110, 100}}, {60, {100, 100, 100}}});
    const QJsonObject hole = keyframes({{0, {0, 0, 100}}, {30, {0, 0, 100}}, {60, {80, 80, 100}}});
    const QJsonArray layers{disc(1, 300, {1, 1, 1, 1}, hole), disc(2, 400, colour(number), swell)};
    return QJsonDocument(QJsonObject{{"v", "5.5.2"}, {"fr", 60}, {"ip", 0}, {"op", 60}, {"w", 512}, {"h", 512},
        {"nm", "disc"}, {"ddd", 0}, {"assets", QJsonArray()}, {"layers", layers}}).toJson(QJsonDocument::Compact);
}

QByteArray gif(int number)
{
    const int size = 128, frames = 12, colours = 4;
    const QJsonArray fill = colour(number);
    QByteArray file = "GIF89a" + littleEndian(quint16(size)) + littleEndian(quint16(size)) + QByteArray("\x91\0\0", 3);
    const QByteArray palette = QByteArray("\0\0\0", 3) + char(255 * fill[0].toDouble()) + char(255 * fill[1].toDouble())
        + char(255 * fill[2].toDouble()) + "\xff\xff\xff" + QByteArray("\0\0\0", 3);
    file += palette + "\x21\xff\x0bNETSCAPE2.0" + QByteArray("\x03\x01\0\0\0", 5);
    for (int frame = 0; frame < frames; ++frame) {
        file += QByteArray("\x21\xf9\x04\x09\x06\0\0\0", 8) + ',' + QByteArray(4, '\0') + littleEndian(quint16(size))
            + littleEndian(quint16(size)) + '\0' + char(2);
        // Codes of three bits without any packing: a clear code after every second pixel keeps them that short.
        QByteArray codes;
        quint32 bits = 0;
        int held = 0;
        const auto put = [&](int code) {
            bits |= code << held;
            for (held += 3; held >= 8; held -= 8, bits >>= 8)
                codes += char(bits & 0xff);
        };
        const double radius = 40 + 20 * std::sin(2 * M_PI * frame / frames);
        for (int i = 0; i < size * size; ++i) {
            if (i % 2 == 0)
                put(colours);
            const double distance = std::hypot(i % size - size / 2.0, i / size - size / 2.0);
            put(distance < radius / 2 ? 2 : distance < radius ? 1 : 0);
        }
        put(colours + 1);
        codes += char(bits & 0xff);
        for (qsizetype at = 0; at < codes.size(); at += 255) {
            const QByteArray block = codes.mid(at, 255);
            file += char(block.size()) + block;
        }
        file += '\0';
    }
    return file + ';';
}

}
