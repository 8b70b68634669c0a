#pragma once

#include "texts.h"

// The tables as properties of QML's `Texts`. C++ uses the class Texts: whoever includes this is compiled anew for
// each new text.
class TextsInQml : public QObject
{
    Q_OBJECT
    QML_NAMED_ELEMENT(Texts)
    QML_SINGLETON
#define TEXT(key, english, russian) Q_PROPERTY(QString key READ textOf_##key NOTIFY changed)
#define FIXED_TEXT(key, text) Q_PROPERTY(QString key READ textOf_##key CONSTANT)
#include "texts/all.def"
#undef TEXT
#undef FIXED_TEXT

public:
    explicit TextsInQml(const Texts &texts, QObject *parent = nullptr) : QObject(parent), m_texts(texts)
    {
        connect(&texts, &Texts::changed, this, &TextsInQml::changed);
    }
    static TextsInQml *create(QQmlEngine *engine, QJSEngine *)
    {
        return new TextsInQml(*engineObject<Texts>(engine), engine);
    }

#define TEXT(key, english, russian) \
    QString textOf_##key() const { return m_texts.get<#key>(); }
#define FIXED_TEXT(key, text) TEXT(key, text, text)
#include "texts/all.def"
#undef TEXT
#undef FIXED_TEXT

signals:
    void changed();

private:
    const Texts &m_texts;
};
