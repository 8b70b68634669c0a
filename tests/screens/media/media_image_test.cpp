#include "kit/window/stage.h"
#include "screens/media/media_image_provider.h"

#include <QPainter>

namespace {
// One wide picture, blue on the left and red in the middle, under one address.
class OnePicture : public MediaFileCache
{
public:
    OnePicture()
    {
        QImage image(300, 100, QImage::Format_RGB32);
        image.fill(Qt::blue);
        QPainter(&image).fillRect(100, 0, 100, 100, Qt::red);
        image.save(path());
    }
    QString path() const { return m_folder.filePath("picture.png"); }
    QString findFile(const QString &) const override { return {}; }
    QCoro::Task<QString> getFile(QString url, QString key) override
    {
        keys.append(key);
        if (url != "http://host/media/a b.png?size=1")
            throw std::runtime_error("404");
        co_return path();
    }
    QCoro::Task<> putFile(QString, QString, QString, QString) override { co_return; }
    void removeKeys(const QStringList &) override {}

    QStringList keys;

private:
    QTemporaryDir m_folder;
};
}

class MediaImageTest : public QObject
{
    Q_OBJECT

private slots:
    void picturesComeThroughTheCache()
    {
        OnePicture cache;
        Stage stage(QStringLiteral("Row { y: 50\n"
            "AvatarCircle { objectName: 'avatar'; size: 60; name: 'b' }\n"
            "AvatarCircle { objectName: 'broken'; size: 60; name: 'b' }\n"
            "RoundedImage { objectName: 'rounded'; width: 60; height: 60; radius: 30 } }"), {500, 500});
        stage.engine.addImageProvider("media", new MediaImageProvider(cache));
        stage.driver.item("avatar").setProperty("url", "http://host/media/a b.png?size=1");
        stage.driver.item("broken").setProperty("url", "http://host/media/gone.png");
        stage.driver.item("rounded").setProperty("url", "http://host/media/a b.png?size=1");
        QTRY_VERIFY(stage.driver.item("avatar").property("hasPicture").toBool());
        QTRY_COMPARE(stage.driver.item("rounded").property("status").toInt(), 1);
        QTest::qWait(100);
        const QImage image = stage.driver.picture("pictures");
        QCOMPARE(image.pixelColor(30, 80), QColor(Qt::red));            // cut to the middle
        QCOMPARE(image.pixelColor(150, 80), QColor(Qt::red));
        QCOMPARE(image.pixelColor(122, 52), stage.look.theme.scaffoldBackgroundColor());
        QVERIFY(image.pixelColor(62, 52) != QColor(Qt::red));           // the letter stays
        QCOMPARE(cache.keys.first(), "/media/a b.png");
    }
};

QTEST_MAIN(MediaImageTest)
#include "media_image_test.moc"
