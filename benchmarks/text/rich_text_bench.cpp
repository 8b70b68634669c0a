/*
 * Creates and deletes a RichText and a plain Text with the same words, width and font size, and
 * prints the one's time against the other's for three kinds of text.
 */
#include "../measure.h"

#include "platform/system_appearance.h"
#include "theme/fonts.h"
#include "widgets/engine/look.h"

#include <QGuiApplication>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QTemporaryDir>

// What a message's text costs when its bubble is built, against the same words in a plain Text without pictures.
int main(int argc, char *argv[])
{
    QGuiApplication application(argc, argv);
    const QTemporaryDir folder;
    Preferences preferences(folder.filePath(QStringLiteral("preferences.json")));
    ScriptedAppearance appearance;
    loadFonts();
    Look look(preferences, appearance);
    QQmlEngine engine;
    // The engine needs the look before the components are made, as they import the program's own
    // elements.
    look.serve(engine);

    const auto timeOf = [&](const QString &element, const QString &text) {
        QQmlComponent component(&engine);
        // The element comes with its brace still open, and the closing one is added here. The text
        // goes between quotes as it is, so it may hold no quotes or backslashes.
        component.setData(QStringLiteral("import QtQuick\nimport Kolta.Ui\n%1; font.pixelSize: 17; text: \"%2\" }").arg(element, text).toUtf8(), {});
        // The source is compiled once outside the timing; each round counts one creation and one
        // deletion.
        return measure::nanoseconds([&] { delete component.create(); });
    };
    const QString words = QStringLiteral("вечером пойдём поужинать вместе and then we meet at the station ");
    const QString plain = QStringLiteral("Text { width: 400; wrapMode: Text.Wrap; textFormat: Text.PlainText");
    const QString rich = QStringLiteral("RichText { maximumWidth: 400; selectable: true");
    for (const auto &[name, text] : {std::pair("a short text", QStringLiteral("ok, до встречи")), std::pair("a long text", words.repeated(5)),
                                     std::pair("a text with emoji", words + QStringLiteral("😀 👍🏽 ") + words)})
        measure::print(name, timeOf(rich, text), "a plain one", timeOf(plain, text));
}
