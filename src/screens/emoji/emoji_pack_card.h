#pragma once

#include "models/emoji_pack.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QQmlEngine>

class EmojiStatusService;

// One pack of custom emoji, to be looked through, added and removed.
class EmojiPackCard : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(qint64 packId MEMBER m_packId NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(bool isLoaded READ isLoaded NOTIFY changed)
    Q_PROPERTY(bool isMissing MEMBER m_isMissing NOTIFY changed)
    Q_PROPERTY(bool isInstalled READ isInstalled NOTIFY changed)
    Q_PROPERTY(bool isBusy MEMBER m_isBusy NOTIFY changed)
    Q_PROPERTY(QVariantList emojis READ emojis NOTIFY loaded)

public:
    QString title() const;
    bool isLoaded() const { return m_pack.has_value(); }
    bool isInstalled() const { return m_pack && m_pack->isInstalled; }
    QVariantList emojis() const;

    Q_INVOKABLE void toggle();

    void classBegin() override {}
    void componentComplete() override;

signals:
    void changed();
    void loaded();

private:
    QCoro::Task<> load();
    QCoro::Task<> send();

    EmojiStatusService *m_service = nullptr;
    qint64 m_packId = 0;
    std::optional<EmojiPack> m_pack;
    bool m_isMissing = false;
    bool m_isBusy = false;
    Turns m_life;
};
