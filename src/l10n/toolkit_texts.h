#pragma once

#include <QTranslator>

class LocaleProvider;

// What Qt's own dialogs say, in the language that is set.
class ToolkitTexts : public QTranslator
{
public:
    explicit ToolkitTexts(LocaleProvider &locale);
};
