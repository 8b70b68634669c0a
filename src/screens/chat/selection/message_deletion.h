#pragma once

#include "effects/burn_effect.h"
#include "providers/chat/messages/message_order.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QPointer>
#include <QSet>

class AppToast;
class ConversationList;
class SessionProviders;
class Texts;

// Takes messages out of an open chat once the user has said so: they burn, the others close up, and only then they are
// deleted. It goes by their ids, as their rows may come and go meanwhile.
class MessageDeletion : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")
    Q_PROPERTY(BurnEffect *burnEffect MEMBER m_burnEffect NOTIFY burnEffectChanged)     // over the messages

public:
    MessageDeletion(SessionProviders &providers, AppToast &toast, const Texts &texts, ConversationList &list, qint64 chatId);
    ~MessageDeletion() override;

    void removeOne(const QList<qint64> &ids, bool forEveryone);        // a message, or all of its album
    void removeMany(const QList<qint64> &ids, bool forEveryone);       // may be undone for a moment
    void undo();
    void finish();                                          // the chat is closed: what was decided is done at once

    // How the row of a message goes
    struct Leaving
    {
        bool isBurnt = false;                               // its picture burns in its place
        bool isFolding = false;                             // its room closes
        bool isSlow = false;
        bool operator==(const Leaving &) const = default;
    };
    Leaving leaving(qint64 messageId) const;

signals:
    void changed();
    void burnEffectChanged();

private:
    struct Decision
    {
        QList<qint64> ids;
        bool isForEveryone = false;
    };

    QCoro::Task<> burnOne(int number);
    QCoro::Task<> burnMany(int number);
    void offerUndo(const Decision &decision);
    void commit();                                          // what can't be undone any more
    void carryOut(const Decision &decision);
    void onRefused(qint64 chatId);

    milliseconds burn(const QList<qint64> &ids);            // answers how long the longest burns; 0 = none does
    void fold(const QList<qint64> &ids, bool isSlow);
    QList<qint64> wholeOnes(const QList<qint64> &ids) const;        // without those of albums that stay in part
    void hide();
    void showAgain(const QSet<qint64> &ids);

    SessionProviders &m_providers;
    AppToast &m_toast;
    const Texts &m_texts;
    ConversationList &m_list;
    const qint64 m_chatId;
    QPointer<BurnEffect> m_burnEffect;
    QHash<qint64, Leaving> m_leaving;

    int m_lastNumber = 0;
    QMap<int, Decision> m_decided;                          // by number: still to be seen going
    std::optional<Decision> m_undoable;
    Timer m_committing;
    int m_undoToast = -1;                                   // its key
    QSet<qint64> m_deleted;                                 // hidden until the chat's messages are without them
    const Turn m_session;
    Turns m_life;
};
