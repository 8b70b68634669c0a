#pragma once

#include "setting.h"

#include <QQmlParserStatus>
#include <QVariantList>

// The table of the settings for the dialog, following everything that it shows.
class SettingsCards : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QVariantList cards MEMBER m_cards NOTIFY changed)        // each a list of settings

public:
    Q_INVOKABLE void choose(Setting setting);

    void classBegin() override;
    void componentComplete() override {}

signals:
    void changed();
    void leaving();                         // the dialog is to close before something else opens

private:
    void refresh();

    QVariantList m_cards;
};
