#include "toolkit_texts.h"

#include "locale_provider.h"

#include <QCoreApplication>
#include <QLibraryInfo>

ToolkitTexts::ToolkitTexts(LocaleProvider &locale)
{
    const auto follow = [this, &locale] {
        load(QStringLiteral("qtbase_") + locale.locale(), QLibraryInfo::path(QLibraryInfo::TranslationsPath));
    };
    follow();
    connect(&locale, &LocaleProvider::changed, this, follow);
    QCoreApplication::installTranslator(this);
}
