#include "kit/window/stage.h"
#include "kit/window/window_look.h"

// Keeps pictures of every shared element, to be looked at.
class GalleryTest : public QObject
{
    Q_OBJECT

private slots:
    void showsEveryElement_data()
    {
        WindowLook::addRows({900, 700}, {380, 900});
    }

    void showsEveryElement()
    {
        const WindowLook look = WindowLook::ofRow();
        for (const QString page : {"Gallery", "Rows", "Profile"}) {
            Stage stage(QStringLiteral("widgets/%1.qml").arg(page), look.size);
            look.wear(stage.look);
            pass(300);
            stage.driver.picture(page.toLower() + u'-' + QLatin1String(QTest::currentDataTag()));
        }
    }
};

QTEST_MAIN(GalleryTest)
#include "gallery_test.moc"
