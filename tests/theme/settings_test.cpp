/*
 * Checks how the chosen theme and language are kept in preferences and how they reach the objects
 * that show them. Each slot builds its own providers over one shared Preferences file in a
 * temporary folder, so a value stored by one slot is still there for the next, and the order of
 * the slots matters. A slot changes a provider through its setters, or the desktop through
 * ScriptedAppearance, and reads the outcome through Theme, Texts, ToolkitTexts or a second
 * provider.
 */
#include "kit/waiting.h"
#include "l10n/texts_in_qml.h"
#include "l10n/toolkit_texts.h"
#include "theme/theme.h"

#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

// The device-wide settings of the look: theme and language.
class SettingsTest : public QObject
{
    Q_OBJECT

private slots:
    void themeFollowsTheDesktopOnlyWhenAutomatic()
    {
        ScriptedAppearance desktop;
        ThemeProvider provider(m_preferences, desktop);
        QSignalSpy changes(&provider, &ThemeProvider::changed);
        // Auto is expected because no mode has been stored yet: this slot runs before those that
        // write one.
        QCOMPARE(provider.mode(), ThemeProvider::Auto);
        desktop.setDark(true);
        QVERIFY(provider.isDark());
        provider.setMode(ThemeProvider::Light);
        desktop.setDark(false);
        desktop.setDark(true);
        QVERIFY(!provider.isDark());
        // The count covers the whole test: one signal for the desktop turning dark under Auto, one
        // for the switch to Light. The two later changes of the desktop must add none.
        QCOMPARE(changes.size(), 2);
    }

    void themeIsKept_data()
    {
        QTest::addColumn<QString>("stored");
        QTest::addColumn<ThemeProvider::AppThemeMode>("mode");
        QTest::newRow("dark") << "dark" << ThemeProvider::Dark;
        QTest::newRow("light") << "light" << ThemeProvider::Light;
        // A stored word that names no mode falls back to Auto instead of failing.
        QTest::newRow("unknown") << "sepia" << ThemeProvider::Auto;
    }

    void themeIsKept()
    {
        QFETCH(QString, stored);
        QFETCH(ThemeProvider::AppThemeMode, mode);
        m_preferences.setString("app_theme_mode", stored);
        ScriptedAppearance desktop;
        ThemeProvider provider(m_preferences, desktop);
        QCOMPARE(provider.mode(), mode);
        // The detour through Light makes the step to Dark a real change in each row, also in the
        // one that starts from "dark".
        provider.setMode(ThemeProvider::Light);
        provider.setMode(ThemeProvider::Dark);
        QCOMPARE(m_preferences.getString("app_theme_mode"), "dark");
    }

    void colorsRunToTheNewTheme()
    {
        ScriptedAppearance desktop(true);
        // The slot before leaves "dark" in the preferences. With it the provider would not be in
        // Auto, and the desktop's change below would have no effect.
        m_preferences.remove("app_theme_mode");
        ThemeProvider provider(m_preferences, desktop);
        Theme theme(provider);
        QCOMPARE(theme.hoverColor(), QColor(255, 255, 255, 15));
        desktop.setDark(false);
        QVERIFY(!theme.isDark());
        // The theme turns light at once, but its colours get there gradually, so this check polls.
        // The next colour is compared without waiting and must have arrived by then too.
        QTRY_COMPARE(theme.hoverColor(), QColor(0, 0, 0, 10));
        QCOMPARE(theme.listFadeColor(), QColor(0xF2, 0xF2, 0xF7));
    }

    void languageDecidesByItsCodeAlone_data()
    {
        QTest::addColumn<QString>("locale");
        QTest::addColumn<QString>("cancel");
        // Only the language before the underscore counts, so ru_KZ reads as Russian. A language
        // without texts of its own, such as he, is shown in English.
        QTest::newRow("russian") << "ru" << "Отмена";
        QTest::newRow("region") << "ru_KZ" << "Отмена";
        QTest::newRow("english") << "en" << "Cancel";
        QTest::newRow("other") << "he" << "Cancel";
    }

    void languageDecidesByItsCodeAlone()
    {
        QFETCH(QString, locale);
        QFETCH(QString, cancel);
        LocaleProvider provider(m_preferences);
        Texts texts(provider);
        // Texts is built before either call, so it has to follow the provider rather than remember
        // the language it started with.
        provider.setLocale("en");
        provider.setLocale(locale);
        QCOMPARE(texts.get<"cancel">(), cancel);
        // A second provider reads what the first one stored: "ru_KZ" is kept as "ru", while "he"
        // stays "he" although its texts are English.
        QCOMPARE(LocaleProvider(m_preferences).locale(), locale.left(2));
    }

    void theToolkitSpeaksTheSameLanguage()
    {
        LocaleProvider provider(m_preferences);
        // Nothing reads this object directly. It works through QCoreApplication::translate, which
        // Qt's own dialogs use for their labels.
        const ToolkitTexts texts(provider);
        provider.setLocale("en");
        QCOMPARE(QCoreApplication::translate("QFileDialog", "File &name:"), "File &name:");
        provider.setLocale("ru");
        QCOMPARE(QCoreApplication::translate("QFileDialog", "File &name:"), "&Имя файла:");
    }

    void russianBeforeAnythingIsChosen()
    {
        // Earlier slots have stored a language; without this the default would not be what is
        // tested.
        m_preferences.remove("app_locale");
        LocaleProvider provider(m_preferences);
        QVERIFY(Texts(provider).isRussian());
    }

    void tellsWhenSomebodyWasThere()
    {
        LocaleProvider provider(m_preferences);
        provider.setLocale("en");
        const LastSeenTexts texts = Texts(provider).lastSeen("here");
        // The word given to lastSeen comes back unchanged as the text for somebody online; the
        // other phrases come from the chosen language.
        QCOMPARE(texts.online, "here");
        QCOMPARE(texts.minutesAgo(5), "last seen 5 min ago");
        QCOMPARE(texts.yesterdayAt("09:30"), "last seen yesterday at 09:30");
    }

    void bothLanguagesSayEverything()
    {
        LocaleProvider provider(m_preferences);
        const Texts spoken(provider);
        const TextsInQml texts(spoken);
        // Reads the string properties of one TextsInQml object after switching the language, so
        // both calls also prove that its getters follow the provider.
        const auto all = [&](const QString &locale) {
            provider.setLocale(locale);
            QMap<QString, QString> found;
            // Starts after the properties inherited from QObject, since objectName is no text and
            // would be empty.
            for (int i = QObject::staticMetaObject.propertyCount(); i < texts.metaObject()->propertyCount(); ++i) {
                const QMetaProperty property = texts.metaObject()->property(i);
                if (property.typeId() == QMetaType::QString)
                    found.insert(QLatin1String(property.name()), property.read(&texts).toString());
            }
            return found;
        };
        const auto english = all("en"), russian = all("ru");
        // Guards the loop below, which would pass without checking anything if no properties were
        // found.
        QVERIFY(english.size() > 240);
        const QRegularExpression place("%\\d");
        for (const QString &key : english.keys()) {
            QVERIFY2(!english[key].isEmpty() && !russian[key].isEmpty(), qPrintable(key));
            // Both languages must have the same number of places such as %1. With one too few, an
            // argument given to QString::arg would be lost.
            QVERIFY2(english[key].count(place) == russian[key].count(place), qPrintable(key));
        }
    }

private:
    // Must stay declared before m_preferences, whose initializer takes its path from this folder.
    // Members are destroyed in reverse order, so the folder also outlives the preferences.
    QTemporaryDir m_folder;
    Preferences m_preferences{m_folder.filePath("preferences.json")};
};

QTEST_GUILESS_MAIN(SettingsTest)
#include "settings_test.moc"
