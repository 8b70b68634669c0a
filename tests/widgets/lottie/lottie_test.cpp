#include "kit/window/stage.h"
#include "platform/animator.h"
#include "service/samples/animation.h"
#include "widgets/lottie/lottie_file.h"
#include "widgets/lottie/lottie_picture.h"
#include "widgets/window/reaction_flight.h"

#include <QElapsedTimer>
#include <QJsonArray>
#include <QJsonDocument>

#include <zlib.h>

using namespace Qt::StringLiterals;

namespace {

QByteArray gzipped(const QByteArray &data)
{
    QByteArray packed = QByteArray("\x1f\x8b\x08\0\0\0\0\0\0\xff", 10) + qCompress(data).mid(6).chopped(4);
    for (const quint32 number : {quint32(crc32(0, reinterpret_cast<const Bytef *>(data.data()), uInt(data.size()))), quint32(data.size())})
        packed.append(reinterpret_cast<const char *>(&number), 4);
    return packed;
}

QByteArray textOf(const QJsonObject &file) { return QJsonDocument(file).toJson(); }

// The sample with something else among its shapes.
QByteArray withShape(const QJsonObject &shape)
{
    QJsonObject file = QJsonDocument::fromJson(standin::lottie(1)).object();
    QJsonArray layers = file["layers"].toArray();
    QJsonObject layer = layers[0].toObject();
    QJsonArray shapes = layer["shapes"].toArray();
    shapes.append(shape);
    layer["shapes"] = shapes;
    layers[0] = layer;
    file["layers"] = layers;
    return textOf(file);
}

// A shape and its copies. What draws them reads the keys in their order, and some otherwise than what checks them.
QByteArray copied(const QByteArray &shape, const QByteArray &copies)
{
    return R"({"fr": 60, "ip": 0, "op": 60, "w": 512, "h": 512, "layers": [{"ty": 4, "ind": 1, "ip": 0, "op": 60, "st": 0,
               "ks": {"p": {"a": 0, "k": [256, 256]}}, "shapes": [)" + shape + R"(,
               {"ty": "fl", "c": {"a": 0, "k": [1, 0, 0, 1]}, "o": {"a": 0, "k": 100}}, {"ty": "rp", "m": 1, )" + copies + "}]}]}";
}
const QByteArray s_endlessCopies = copied(R"({"ty": "el", "s": {"a": 0, "k": [200, 200]}})", R"("c\u0000": {"a": 0, "k": 1e8})");
const QByteArray s_endlessStars = copied(R"({"ty": "sr", "sy": 1, "pt": {"a": 0, "k": 99999}, "ir": {"a": 0, "k": 100}, "or": {"a": 0, "k": 200}})",
                                         R"("c": {"a": 0, "k": 9000})");

// The sample, which shows `assets` further; the first is what it begins with.
QByteArray withAssets(const QJsonArray &assets)
{
    QJsonObject file = QJsonDocument::fromJson(standin::lottie(1)).object();
    QJsonArray layers = file["layers"].toArray();
    layers.append(QJsonObject{{"ty", 0}, {"refId", assets[0]["id"]}, {"ip", 0}, {"op", 60}, {"w", 512}, {"h", 512}});
    file["layers"] = layers;
    file["assets"] = assets;
    return textOf(file);
}

QJsonObject composition(const QString &id, const QString &held, int times)
{
    QJsonArray layers;
    for (int i = 0; i < times; ++i)
        layers.append(QJsonObject{{"ty", 0}, {"refId", held}});
    return {{"id", id}, {"layers", layers}};
}

QString save(const QTemporaryDir &folder, const QByteArray &content)
{
    QFile file(folder.filePath("animation.json"));
    const bool isSaved = file.open(QIODevice::WriteOnly) && file.write(content) == content.size();
    return isSaved ? file.fileName() : QString();
}

} // namespace

class LottieTest : public QObject
{
    Q_OBJECT

private slots:
    void opensWhatItCanDraw_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<bool>("isOpened");
        const QByteArray sample = standin::lottie(1);
        QTest::newRow("plain") << sample << true;
        QTest::newRow("packed") << gzipped(sample) << true;
        QTest::newRow("nothing") << QByteArray() << false;
        QTest::newRow("a page") << QByteArray("<html>") << false;
        QTest::newRow("cut off") << sample.left(300) << false;
        QTest::newRow("packed and cut off") << gzipped(sample).chopped(20) << false;
        QTest::newRow("unpacks for ever") << gzipped(QByteArray(50 << 20, ' ')) << false;
        QTest::newRow("holds itself") << withAssets({composition("a", "a", 1)}) << false;
        QJsonArray doubling;
        for (int i = 0; i < 30; ++i)
            doubling.append(composition(QString::number(i), QString::number(i + 1), 2));
        QTest::newRow("doubles thirty times") << withAssets(doubling) << false;
        QTest::newRow("a file of this machine") << withAssets({QJsonObject{{"id", "a"}, {"u", "/dev/"}, {"p", "zero"}}}) << false;
        const auto fixed = [](double value) { return QJsonObject{{"a", 0}, {"k", value}}; };
        QTest::newRow("a few copies") << withShape({{"ty", "rp"}, {"c", fixed(5)}}) << true;
        QTest::newRow("endless copies") << withShape({{"ty", "rp"}, {"c", fixed(1e8)}}) << false;
        const auto dashed = [&](double length) {
            return QJsonObject{{"ty", "st"}, {"d", QJsonArray{QJsonObject{{"n", "d"}, {"v", fixed(length)}}}}};
        };
        QTest::newRow("dashes") << withShape(dashed(10)) << true;
        QTest::newRow("dashes without end") << withShape(dashed(1e-4)) << false;
    }

    void opensWhatItCanDraw()
    {
        QFETCH(QByteArray, content);
        const QTemporaryDir folder;
        const auto animator = std::make_shared<Animator>(std::stop_token());
        QTEST(LottieFile::open(save(folder, content), animator) != nullptr, "isOpened");
    }

    void survivesWhatItCannotDraw_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::newRow("takes all memory") << s_endlessCopies;
        QTest::newRow("takes all time") << s_endlessStars;
    }

    void survivesWhatItCannotDraw()
    {
        QFETCH(QByteArray, content);
        const QTemporaryDir folder, other;
        Stage stage(u"Row { LottiePicture { objectName: 'one'; width: 100; height: 100; source: '%1' } "
                    "LottiePicture { objectName: 'other'; width: 100; height: 100; source: '%2' } }"_s
                        .arg(save(folder, content), save(other, standin::lottie(1))), {300, 200});
        QTRY_VERIFY_WITH_TIMEOUT(static_cast<LottiePicture &>(stage.driver.item("one")).isBroken(), 90'000);
        QTRY_VERIFY(static_cast<LottiePicture &>(stage.driver.item("other")).isShown());
    }

    void nobodyWaitsForItAtTheEnd()
    {
        const QTemporaryDir folder;
        auto stage = std::make_unique<Stage>(u"LottiePicture { width: 100; height: 100; source: '%1' }"_s.arg(save(folder, s_endlessStars)), QSize(300, 200));
        QTest::qWait(500);                                  // of the seconds that it takes
        QElapsedTimer time;
        time.start();
        stage.reset();
        QVERIFY(time.elapsed() < 2000);
    }

    // The sample is a small disc that grows and turns into a ring.
    void plays_data()
    {
        QTest::addColumn<QString>("playback");
        QTest::addColumn<bool>("isGrown");
        QTest::newRow("still") << "Still" << false;
        QTest::newRow("once") << "Once" << true;
    }

    void plays()
    {
        QFETCH(QString, playback);
        const QTemporaryDir folder;
        Stage stage(u"LottiePicture { objectName: 'one'; width: 100; height: 100; source: '%1'; playback: LottiePicture.%2 }"_s
                        .arg(save(folder, standin::lottie(1)), playback), {300, 200});
        auto &picture = static_cast<LottiePicture &>(stage.driver.item("one"));
        QSignalSpy finished(&picture, &LottiePicture::finished);
        QTRY_VERIFY(picture.isShown());
        if (playback == "Once")
            QTRY_COMPARE(finished.size(), 1);
        const auto isColoured = [&](int fromMiddle) {
            const QImage image = stage.driver.picture("lottie-" + playback);
            return image.pixelColor(50 + fromMiddle, 50) != image.pixelColor(150, 150);
        };
        QTRY_VERIFY(isColoured(10));
        QTRY_COMPARE(isColoured(30), playback == "Once");
    }

    void takesAColour()
    {
        const QTemporaryDir folder;
        Stage stage(u"LottiePicture { objectName: 'one'; width: 100; height: 100; source: '%1'; tint: '#ff8000' }"_s
                        .arg(save(folder, standin::lottie(1))), {300, 200});
        QTRY_COMPARE(stage.driver.picture("lottie-tinted").pixelColor(50, 50), QColor("#ff8000"));
    }

    // What is out of sight keeps no window busy, and goes on when it comes back.
    void restsOutOfSight()
    {
        const QTemporaryDir folder;
        Stage stage(u"Item { clip: true; width: 100; height: 100; LottiePicture { objectName: 'one'; width: 100; height: 100; source: '%1'; "
                    "playback: LottiePicture.Loop } }"_s.arg(save(folder, standin::lottie(1))), {300, 200});
        QQuickItem &picture = stage.driver.item("one");
        QSignalSpy drawn(stage.window.get(), &QQuickWindow::frameSwapped);
        QTRY_VERIFY(drawn.size() > 20);
        picture.setX(200);
        QTRY_VERIFY(!drawn.wait(300));
        picture.setX(0);
        drawn.clear();
        QTRY_VERIFY(drawn.size() > 20);
    }

    void aBurstGoesWithWhatItIsAround()
    {
        const QTemporaryDir folder;
        Stage stage(u"Item { id: layer; width: 300; height: 200; Item { id: emoji; objectName: 'emoji'; width: 24; height: 24 } "
                    "Component { id: effect; BurstEffect {} } "
                    "Component.onCompleted: effect.createObject(layer, { source: '%1', target: emoji, width: 168, height: 168 }) }"_s
                        .arg(save(folder, standin::lottie(1))), {300, 200});
        const QPointer<QQuickItem> burst = &stage.driver.item("burst");
        stage.driver.item("emoji").setY(-500);              // scrolled away before it was over
        QTRY_VERIFY(!burst);
    }

    void anEmojiFlies()
    {
        Stage stage("Item {}", {600, 400});
        stage.look.reactionFlight.show(u"👍"_s, {100, 300, 32, 32}, {500, 100});
        const QPointer<QQuickItem> emoji = &stage.driver.item("flyingEmoji");
        QPointF last;
        qreal highest = 400;
        QTRY_VERIFY([&] {
            if (emoji) {
                last = emoji->position() + QPointF(16, 16);
                highest = std::min(highest, last.y());
            }
            return emoji.isNull();
        }());
        QVERIFY2(highest < 100, "it flies in an arc");
        QVERIFY2(last.x() > 400, "it gets there");
    }
};

QTEST_MAIN(LottieTest)
#include "lottie_test.moc"
