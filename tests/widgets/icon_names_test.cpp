#include "widgets/icon/icon_font.h"

#include <QDirIterator>
#include <QStringEncoder>
#include <QTest>

// A name that the icon set does not have would leave a button empty.
class IconNamesTest : public QObject
{
    Q_OBJECT

private slots:
    void everyIconExists()
    {
        static const QRegularExpression icons("(?:^|[{;\\s])icon: *([^;}\\n]*)|Icon \\{[^}]*?\\bname: *([^;}\\n]*)");
        static const QRegularExpression names("\"([a-z0-9_]+)\"");
        int found = 0;
        for (const char *module : {":/qt/qml/Kolta/Ui", ":/qt/qml/Kolta/Screens"}) {
            QDirIterator files(module, {"*.qml"});
            while (files.hasNext()) {
                QFile file(files.next());
                QVERIFY(file.open(QIODevice::ReadOnly));
                const QString source = file.readAll();
                for (const auto &icon : icons.globalMatch(source)) {
                    for (const auto &name : names.globalMatch(icon.captured(1) + icon.captured(2))) {
                        QVERIFY2(!IconFont::glyph(name.captured(1)).isEmpty(), qPrintable(file.fileName()));
                        ++found;
                    }
                }
            }
        }
        QVERIFY(found > 10);
    }

    // The built-in fonts go by names of the program's own.
    void fontsStillTellWhoseTheyAre()
    {
        QFile font(":/fonts/Inter-Regular.otf");
        QVERIFY(font.open(QIODevice::ReadOnly));
        const QByteArray makers = QStringEncoder(QStringConverter::Utf16BE).encode(QStringView(u"The Inter Project Authors"));
        QVERIFY(font.readAll().contains(makers));
    }
};

QTEST_GUILESS_MAIN(IconNamesTest)
#include "icon_names_test.moc"
