#include "kit/window/stage.h"

// Keeps pictures of every shared element, to be looked at.
class GalleryTest : public QObject
{
    Q_OBJECT

private slots:
    void showsEveryElement_data()
    {
        QTest::addColumn<QSize>("size");
        QTest::addColumn<ThemeProvider::AppThemeMode>("mode");
        QTest::addColumn<QString>("locale");
        QTest::newRow("dark-ru") << QSize(900, 700) << ThemeProvider::Dark << "ru";
        QTest::newRow("light-en") << QSize(900, 700) << ThemeProvider::Light << "en";
        QTest::newRow("narrow") << QSize(380, 900) << ThemeProvider::Dark << "en";
    }

    void showsEveryElement()
    {
        QFETCH(QSize, size);
        QFETCH(ThemeProvider::AppThemeMode, mode);
        QFETCH(QString, locale);
        for (const QString page : {"Gallery", "Rows", "Profile"}) {
            Stage stage(QStringLiteral("widgets/%1.qml").arg(page), size);
            stage.look.themeProvider.setMode(mode);
            stage.look.localeProvider.setLocale(locale);
            QTest::qWait(300);
            stage.driver.picture(page.toLower() + u'-' + QLatin1String(QTest::currentDataTag()));
        }
    }
};

QTEST_MAIN(GalleryTest)
#include "gallery_test.moc"
