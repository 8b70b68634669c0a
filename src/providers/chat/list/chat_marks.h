#pragma once

#include <QList>
#include <QSet>
#include <QString>

class AccountRegistry;
class Preferences;

// What the account's owner said about whole chats, kept in the account's preferences: pinned, hidden, and closed to
// voice messages.
class ChatMarks
{
public:
    ChatMarks(Preferences &preferences, const AccountRegistry &accounts) : m_preferences(preferences), m_accounts(accounts) {}

    const QList<qint64> &pinned() const { return m_pinned; }        // top first
    bool setPinned(const QList<qint64> &ids);                       // also stored; false: no change
    bool loadPinned();
    bool arePinsUntold() const { return m_arePinsUntold; }          // the service has yet to hear of them
    void setPinsUntold(bool areUntold);

    const QSet<qint64> &hidden() const { return m_hidden; }
    void hide(qint64 chatId);
    void loadHidden();

    bool isVoiceBlocked(qint64 chatId) const { return m_voiceBlocked.contains(chatId); }
    bool setVoiceBlocked(const QList<qint64> &blocked, const QList<qint64> &allowed = {});      // false: no change
    void loadVoiceBlocked();

    void forget();                                                  // here; the stored lists stay

private:
    QList<qint64> read(const char *key) const;
    void write(const char *key, const QList<qint64> &ids);

    Preferences &m_preferences;
    const AccountRegistry &m_accounts;
    QList<qint64> m_pinned;
    bool m_arePinsUntold = false;
    QSet<qint64> m_hidden;
    QList<qint64> m_hiddenInOrder;
    QSet<qint64> m_voiceBlocked;
};
