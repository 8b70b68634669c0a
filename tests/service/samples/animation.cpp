/*
 * Builds animated samples as text and bytes, without a JSON or image library. The Lottie ones grow
 * from the inside out: values become still or keyframed properties, shapes are joined with a paint
 * into a group, groups with a Motion into a layer, and layers into a 512 by 512 animation of 60
 * frames, one second long. Since each helper returns finished JSON that the next one pastes in
 * unchecked, a value has to be wrapped by fixed() or keyframes() exactly once. The GIF is written
 * byte by byte instead, with its own simple pixel coding.
 */
#include "animation.h"

#include "bytes.h"

#include <QList>

#include <array>
#include <cmath>

namespace standin {

namespace {

QByteArray fixed(const QByteArray &value) { return "{\"a\":0,\"k\":" + value + '}'; }

// Each stop pairs a frame with a JSON value, in rising order of frames. `stops` must not be empty,
// as the last one is looked at.
QByteArray keyframes(const QList<std::pair<int, QByteArray>> &stops)
{
    QByteArrayList frames;
    for (const auto &[time, value] : stops) {
        // Easing describes the way to the next stop, so the last stop has none. It is recognised
        // by its time, which therefore must not occur twice.
        const char *ease = time == stops.last().first ? "" : R"(,"i":{"x":[0.4],"y":[1]},"o":{"x":[0.6],"y":[0]})";
        frames << "{\"t\":" + QByteArray::number(time) + ",\"s\":" + value + ease + '}';
    }
    return "{\"a\":1,\"k\":[" + frames.join(',') + "]}";
}

QByteArray list(std::initializer_list<double> numbers)
{
    QByteArrayList texts;
    for (const double number : numbers)
        texts << QByteArray::number(number);
    return '[' + texts.join(',') + ']';
}

// Each number turns the colour circle by 0.61803 of a round, so neighbouring numbers look clearly
// different. The three parts are cosines about a third of a round apart and stay between 0.2 and
// 1; number 0 gives about 1, 0.4, 0.4, a light red.
std::array<double, 3> hue(int number)
{
    const double angle = number * 0.61803 * 2 * M_PI;
    return {0.6 + 0.4 * std::cos(angle), 0.6 + 0.4 * std::cos(angle - 2.1), 0.6 + 0.4 * std::cos(angle + 2.1)};
}

QByteArray colour(const std::array<double, 3> &parts) { return list({parts[0], parts[1], parts[2], 1}); }
// Takes 0xRRGGBB without anything above the red: 0xffcc4d becomes 1, 0.8 and about 0.3.
QByteArray rgb(int code) { return colour({(code >> 16) / 255.0, (code >> 8 & 0xff) / 255.0, (code & 0xff) / 255.0}); }

// Players want to know a shape's type before anything else of it: a QJsonObject would sort it to the end.
QByteArray ellipse(double x, double y, double width, double height)
{
    return R"({"ty":"el","p":)" + fixed(list({x, y})) + ",\"s\":" + fixed(list({width, height})) + '}';
}

// x and y are the middle, not a corner: a box at 50 with a width of 250 reaches from -75 to 175.
QByteArray box(double x, double y, double width, double height, double radius)
{
    return R"({"ty":"rc","p":)" + fixed(list({x, y})) + ",\"s\":" + fixed(list({width, height})) + ",\"r\":"
        + fixed(QByteArray::number(radius)) + '}';
}

// The in and out handles are offsets from the corner itself, as Lottie wants them, not places on
// the canvas.
struct Corner { double x, y, inX, inY, outX, outY; };

// The straight or curved piece from the last corner back to the first is drawn only if closed;
// otherwise the first in handle and the last out handle have no effect.
QByteArray path(const QList<Corner> &corners, bool isClosed = true)
{
    QByteArrayList places, in, out;
    for (const Corner &corner : corners) {
        places << list({corner.x, corner.y});
        in << list({corner.inX, corner.inY});
        out << list({corner.outX, corner.outY});
    }
    return R"({"ty":"sh","ks":)" + fixed("{\"c\":" + QByteArray(isClosed ? "true" : "false") + ",\"v\":[" + places.join(',') + "],\"i\":["
                                         + in.join(',') + "],\"o\":[" + out.join(',') + "]}") + '}';
}

// The paint has to follow the shapes, as it applies to what stands before it in the group, and the
// group's transform comes last. A lineWidth of 0 fills the shapes, another one draws their
// outlines.
QByteArray painted(const QByteArray &shapes, const QByteArray &colour, int lineWidth = 0)
{
    const QByteArray paint = lineWidth == 0 ? R"({"ty":"fl","r":1,"o":{"a":0,"k":100},"c":)" + fixed(colour) + '}'
        : R"({"ty":"st","lc":2,"lj":2,"o":{"a":0,"k":100},"w":)" + fixed(QByteArray::number(lineWidth)) + ",\"c\":" + fixed(colour) + '}';
    return R"({"ty":"gr","it":[)" + shapes + ',' + paint + R"(,{"ty":"tr","p":{"a":0,"k":[0,0]},"a":{"a":0,"k":[0,0]},"s":{"a":0,"k":[100,100]},)"
        R"("r":{"a":0,"k":0},"o":{"a":0,"k":100}}]})";
}

// Holds finished properties, not bare values. Unless told otherwise, a layer rests in the middle
// of the canvas, at 256, 256, so that shapes count their coordinates from there, with negative y
// above.
struct Motion
{
    QByteArray place = fixed("[256,256,0]"), scale = fixed("[100,100,100]"), turn = fixed("0"), opacity = fixed("100");
};

// As with layers, the first group lies in front: details come before the face they are drawn on.
QByteArray layer(const QByteArrayList &shapes, const Motion &motion)
{
    return R"({"ty":4,"ddd":0,"nm":"shape","sr":1,"ip":0,"op":60,"st":0,"bm":0,"ks":{"a":{"a":0,"k":[0,0,0]},"p":)" + motion.place
        + ",\"s\":" + motion.scale + ",\"r\":" + motion.turn + ",\"o\":" + motion.opacity + "},\"shapes\":[" + shapes.join(',') + "]}";
}

QByteArray animation(const QByteArrayList &layers)                          // the first lies in front
{
    return R"({"v":"5.5.2","fr":60,"ip":0,"op":60,"w":512,"h":512,"nm":"sample","ddd":0,"assets":[],"layers":[)" + layers.join(',') + "]}";
}

}

QByteArray lottie(int number)
{
    const Motion swell{.scale = keyframes({{0, "[40,40,100]"}, {20, "[110,110,100]"}, {60, "[100,100,100]"}})};
    // The hole is a white disc in front, not a gap. It stays at nothing until frame 30 and ends at
    // 80 % of 300, so the coloured disc of 400 is left as a ring 80 wide.
    const Motion hole{.scale = keyframes({{0, "[0,0,100]"}, {30, "[0,0,100]"}, {60, "[80,80,100]"}})};
    return animation({layer({painted(ellipse(0, 0, 300, 300), "[1,1,1,1]")}, hole), layer({painted(ellipse(0, 0, 400, 400), colour(hue(number)))}, swell)});
}

QByteArray movingEmoji(const QString &emoji)
{
    // Both motions end at frame 59, the last one shown, with the value they began with, so that
    // repeating them makes no jump.
    const Motion beat{.scale = keyframes({{0, "[100,100,100]"}, {12, "[120,120,100]"}, {24, "[95,95,100]"}, {36, "[112,112,100]"}, {59, "[100,100,100]"}})};
    const Motion sway{.turn = keyframes({{0, "[0]"}, {12, "[-14]"}, {26, "[12]"}, {40, "[-8]"}, {59, "[0]"}})};
    const QByteArray skin = rgb(0xffcc4d), shade = rgb(0xe8a92e), dark = rgb(0x664500), water = rgb(0x5dadec);
    const QByteArray face = painted(ellipse(0, 0, 400, 400), skin), eyes = ellipse(-75, -50, 44, 64) + ',' + ellipse(75, -50, 44, 64);
    if (emoji == "❤️")
        return animation({layer({painted(path({{0, -95, -35, -95, 35, -95}, {195, -60, 0, -95, 0, 105}, {0, 185, 75, -45, -75, -45}, {-195, -60, 0, 105, 0, -95}}), rgb(0xe8283f))}, beat)});
    if (emoji == "🔥") {
        const QByteArray inner = path({{0, -20, -25, 50, 25, 50}, {75, 120, 0, -50, 0, 45}, {0, 190, 45, 0, -45, 0}, {-75, 120, 0, 45, 0, -50}});
        const QByteArray outer = path({{30, -215, -30, 80, 20, 90}, {150, 60, 0, -110, 0, 80}, {0, 195, 90, 0, -90, 0}, {-150, 60, 0, 80, 0, -80}, {-70, -70, -10, 50, 40, 30}});
        return animation({layer({painted(inner, rgb(0xffcc4d)), painted(outer, rgb(0xf4701e))}, beat)});
    }
    if (emoji == "😂") {
        // The handles point 45 upwards, which bends both closed eyes into arches; being open
        // paths, they get a line and no fill.
        const QByteArray closed = path({{-115, -40, 0, 0, 15, -45}, {-40, -40, -15, -45, 0, 0}}, false) + ',' + path({{40, -40, 0, 0, 15, -45}, {115, -40, -15, -45, 0, 0}}, false);
        const QByteArray mouth = path({{-110, 20, 0, 0, 0, 0}, {110, 20, 0, 0, 0, 150}, {-110, 20, 0, 150, 0, 0}});
        return animation({layer({painted(ellipse(-165, 10, 80, 60) + ',' + ellipse(165, 10, 80, 60), water), painted(closed, dark, 20), painted(mouth, dark), face}, sway)});
    }
    if (emoji == "😮")
        return animation({layer({painted(eyes + ',' + ellipse(0, 90, 90, 110), dark), face}, beat)});
    if (emoji == "😢") {
        // The tear falls by 130 in half a second, jumps back within one frame and waits for the
        // next round. It needs a layer of its own because the face stays still, and its place
        // counts from the canvas corner, unlike the shapes.
        const Motion fall{.place = keyframes({{0, "[335,290,0]"}, {30, "[335,420,0]"}, {31, "[335,290,0]"}, {59, "[335,290,0]"}})};
        const QByteArray mouth = path({{-60, 120, 0, 0, 20, -50}, {60, 120, -20, -50, 0, 0}}, false);
        return animation({layer({painted(ellipse(0, 0, 50, 75), water)}, fall), layer({painted(eyes, dark), painted(mouth, dark, 20), face}, {})});
    }
    if (emoji == "👍") {
        const QByteArray fingers = path({{20, 5, 0, 0, 0, 0}, {150, 5, 0, 0, 0, 0}}, false) + ',' + path({{20, 65, 0, 0, 0, 0}, {150, 65, 0, 0, 0, 0}}, false)
            + ',' + path({{20, 125, 0, 0, 0, 0}, {140, 125, 0, 0, 0, 0}}, false);
        // Thumb and palm share one fill, so no seam shows where they overlap; the finger lines lie
        // in front and the cuff behind.
        const QByteArray thumb = path({{-110, 20, 0, 0, 40, -60}, {-20, -190, -10, 60, 60, -40}, {45, -60, 30, -70, 0, 0}, {60, 60, 0, 0, 0, 0}});
        return animation({layer({painted(fingers, shade, 12), painted(box(50, 65, 250, 240, 60) + ',' + thumb, skin), painted(box(-140, 80, 90, 220, 25), shade)}, sway)});
    }
    return {};
}

QByteArray sparks(int number)
{
    QByteArrayList layers;
    for (int i = 0; i < 14; ++i) {
        // Sparks fly alternately 225 and 150 far. The first ends at x = 256 + 225 = 481, where
        // even its full radius of 20 stays within the canvas.
        const double angle = 2 * M_PI * i / 14, way = i % 2 == 0 ? 225 : 150;
        const QByteArray end = list({256 + way * std::cos(angle), 256 + way * std::sin(angle), 0});
        layers << layer({painted(ellipse(0, 0, 40, 40), colour(hue(number + i)))},
                        {.place = keyframes({{0, "[256,256,0]"}, {40, end}, {59, end}}),
                         .scale = keyframes({{0, "[30,30,100]"}, {20, "[100,100,100]"}, {59, "[20,20,100]"}}),
                         .opacity = keyframes({{0, "[100]"}, {35, "[100]"}, {59, "[0]"}})});
    }
    return animation(layers);
}

QByteArray movingFace(int number, FaceStyle style)
{
    const auto [skin, smile, gap] = faceLook(number);
    const bool isPainted = style == FaceStyle::Painted;
    // The curve of the mouth reaches only three quarters of its handles' depth, hence 4 / 3: a
    // smile of 0.12 has handles 81.92 deep and sinks 61.44, which is 0.12 of 512. The other
    // measures below are those of face() times 512, rounded, so that the first frame matches the
    // still picture.
    const double full = 512, reach = full * gap, drop = full * smile * 4 / 3;
    const QByteArray ink = isPainted ? rgb(0x402b1f) : rgb(0x808080);
    const QByteArray eyes = ellipse(-reach, -41, 46, 58) + ',' + ellipse(reach, -41, 46, 58);
    const QByteArray mouth = path({{-102, 61, 0, 0, 68, drop}, {102, 61, -68, drop, 0, 0}}, false);
    const QByteArray head = isPainted ? painted(ellipse(0, 0, 481, 481), colour({skin[0], skin[1], skin[2]}))
                                      : painted(ellipse(0, 0, 455, 455), ink, 26);
    const Motion sway{.scale = keyframes({{0, "[100,100,100]"}, {15, "[90,96,100]"}, {30, "[100,100,100]"}, {45, "[90,96,100]"}, {59, "[100,100,100]"}}),
                      .turn = keyframes({{0, "[0]"}, {15, "[-16]"}, {30, "[0]"}, {45, "[16]"}, {59, "[0]"}})};
    return animation({layer({painted(eyes, ink), painted(mouth, ink, 22), head}, sway)});
}

QByteArray gif(int number)
{
    const int size = 128, frames = 12, colours = 4;
    const std::array<double, 3> fill = hue(number);
    // Lengths are given wherever bytes contain zeros, since a plain literal would end at the first
    // zero.
    QByteArray file = "GIF89a" + littleEndian(quint16(size)) + littleEndian(quint16(size)) + QByteArray("\x91\0\0", 3);
    // The order matters: pixels below refer to these entries by number, 0 around the disc, 1 for
    // its colour and 2 for its white middle.
    const QByteArray palette = QByteArray("\0\0\0", 3) + char(255 * fill[0]) + char(255 * fill[1])
        + char(255 * fill[2]) + "\xff\xff\xff" + QByteArray("\0\0\0", 3);
    file += palette + "\x21\xff\x0bNETSCAPE2.0" + QByteArray("\x03\x01\0\0\0", 5);
    for (int frame = 0; frame < frames; ++frame) {
        file += QByteArray("\x21\xf9\x04\x09\x06\0\0\0", 8) + ',' + QByteArray(4, '\0') + littleEndian(quint16(size))
            + littleEndian(quint16(size)) + '\0' + char(2);
        // Codes of three bits without any packing: a clear code after every second pixel keeps them that short.
        QByteArray codes;
        quint32 bits = 0;
        int held = 0;
        // Fills bytes from the lowest bit up and keeps the rest for the next code. A frame starts
        // with 4, 0, 0: nine bits, of which a byte 4 goes out and one bit stays held.
        const auto put = [&](int code) {
            bits |= code << held;
            for (held += 3; held >= 8; held -= 8, bits >>= 8)
                codes += char(bits & 0xff);
        };
        // Swings between 20 and 60 over the twelve frames, so that the last leads smoothly back to
        // the first.
        const double radius = 40 + 20 * std::sin(2 * M_PI * frame / frames);
        for (int i = 0; i < size * size; ++i) {
            if (i % 2 == 0)
                put(colours);
            const double distance = std::hypot(i % size - size / 2.0, i / size - size / 2.0);
            put(distance < radius / 2 ? 2 : distance < radius ? 1 : 0);
        }
        // The end code is followed by the bits still held: 24577 codes of three bits make 9216
        // whole bytes and 3 bits over.
        put(colours + 1);
        codes += char(bits & 0xff);
        // A block tells its length in one byte, so it holds 255 at most; the empty block after the
        // loop ends the frame's data.
        for (qsizetype at = 0; at < codes.size(); at += 255) {
            const QByteArray block = codes.mid(at, 255);
            file += char(block.size()) + block;
        }
        file += '\0';
    }
    return file + ';';
}

}
