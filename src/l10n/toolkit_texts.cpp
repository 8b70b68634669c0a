#include "toolkit_texts.h"

#include "locale_provider.h"

#include <QCoreApplication>
#include <QLibraryInfo>

ToolkitTexts::ToolkitTexts(LocaleProvider &locale)
{
    const auto follow = [this, &locale] {
        QCoreApplication::removeTranslator(this);           // other threads ask it for the texts of errors
        (void)load(QStringLiteral("qtbase_") + locale.locale(), QLibraryInfo::path(QLibraryInfo::TranslationsPath));
        QCoreApplication::installTranslator(this);
    };
    follow();
    connect(&locale, &LocaleProvider::changed, this, follow);
}
