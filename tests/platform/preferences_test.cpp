#include "kit/full_disk.h"
#include "kit/waiting.h"
#include "platform/preferences.h"

#include <QFile>
#include <QTemporaryDir>
#include <QTest>

class PreferencesTest : public QObject
{
    Q_OBJECT
private slots:
    void valuesComeBackWithTheirTypes()
    {
        QTemporaryDir home;
        const QString path = home.filePath("new/folder/settings.json");
        {
            Preferences preferences(path);
            preferences.setString("name", "Аня");
            preferences.setBool("dark", false);
            preferences.setInt("cursor", 9007199254740993);     // more than a double can hold
            preferences.setDouble("scale", 1.25);
            preferences.setStringList("recent", {"😀", ""});
            preferences.setInt("gone", 1);
            preferences.remove("gone");
        }
        const Preferences preferences(path);
        QCOMPARE(preferences.keys(), (QStringList{"cursor", "dark", "name", "recent", "scale"}));
        QCOMPARE(preferences.getString("name"), "Аня");
        QCOMPARE(preferences.getBool("dark"), false);
        QCOMPARE(preferences.getInt("cursor"), 9007199254740993);
        QCOMPARE(preferences.getDouble("scale"), 1.25);
        QCOMPARE(preferences.getStringList("recent"), (QStringList{"😀", ""}));
        QVERIFY(!preferences.getInt("scale"));
        QVERIFY(!preferences.getBool("name"));
        QVERIFY(!preferences.getString("gone"));
    }

    void changesReachTheFileWithoutBeingAsked()
    {
        QTemporaryDir home;
        Preferences preferences(home.filePath("settings.json"));
        preferences.setBool("dark", true);
        QTRY_VERIFY(Preferences(home.filePath("settings.json")).getBool("dark") == true);
    }

    void aDamagedFileIsKept()
    {
        QTemporaryDir home;
        const QString path = home.filePath("settings.json");
        for (const QByteArray text : {"{\"name\": \"An", "[]"}) {
            QFile file(path);
            QVERIFY(file.open(QIODevice::WriteOnly));
            file.write(text);
            file.close();
            Preferences preferences(path);
            QVERIFY(preferences.keys().isEmpty());
            preferences.setBool("dark", true);
            QVERIFY(preferences.flush());
        }
        QFile first(path + ".damaged"), second(path + ".damaged-2");
        QVERIFY(first.open(QIODevice::ReadOnly) && second.open(QIODevice::ReadOnly));
        QCOMPARE(first.readAll(), "{\"name\": \"An");
        QCOMPARE(second.readAll(), "[]");
    }

    void whatCantBeSavedIsTriedAgain()
    {
        QTemporaryDir home;
        QFile blocker(home.filePath("folder"));
        QVERIFY(blocker.open(QIODevice::WriteOnly));
        Preferences preferences(home.filePath("folder/settings.json"));
        preferences.setBool("dark", true);
        QVERIFY(!preferences.flush());
        QVERIFY(blocker.remove());
        QVERIFY(preferences.flush());
        QVERIFY(QFile::exists(home.filePath("folder/settings.json")));
    }

    // Without them nobody would be asked for the PIN.
    void aFullDiskTakesNoSettings()
    {
        QTemporaryDir home;
        Preferences preferences(home.filePath("settings.json"));
        preferences.setBool("pin_enabled", true);
        QVERIFY(preferences.flush());
        {
            const FullDisk disk;
            preferences.setBool("dark", true);
            QVERIFY(!preferences.flush());
        }
        QCOMPARE(Preferences(home.filePath("settings.json")).keys(), QStringList("pin_enabled"));
        QVERIFY(preferences.flush());
        QCOMPARE(Preferences(home.filePath("settings.json")).keys().size(), 2);
    }
};

QTEST_GUILESS_MAIN(PreferencesTest)
#include "preferences_test.moc"
