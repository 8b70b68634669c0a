#pragma once

#include "secure_store.h"

#include <functional>
#include <memory>

class Preferences;

// The desktop's keyring as the program relies on it: one that refuses is asked again. One that goes on refusing while
// nobody is signed in is done without: then secrets live until the program ends, as on a machine without any.
class PatientSecureStore : public SecureStore
{
public:
    PatientSecureStore(std::unique_ptr<SecureStore> keyring, Preferences &preferences)
        : m_keyring(std::move(keyring)), m_preferences(preferences)
    {
    }
    // Takes the place of the keyring.
    static PatientSecureStore &before(std::unique_ptr<SecureStore> &keyring, Preferences &preferences);

    SecureStore &keyring() { return *m_keyring; }
    std::function<void()> onRefusal;                    // called once, when the keyring is done without
    std::function<bool()> isSomebodyIn;                 // then what a PIN protects stays closed

    QCoro::Task<std::optional<QString>> read(QString key) override;
    QCoro::Task<> write(QString key, QString value) override;
    QCoro::Task<> remove(QString key) override;
    bool isChanging() const { return m_changes > 0; }   // something is on its way into the keyring, or out of it

private:
    void refused(const SecureStoreError &refusal, int attempt);         // throws it when nothing else helps
    bool isOutdated(const QString &key) const;
    void setOutdated(const QString &key, bool isOutdated);

    std::unique_ptr<SecureStore> m_keyring;
    Preferences &m_preferences;                         // names what the keyring holds in an outdated form
    MemorySecureStore m_forThisRun;
    bool m_isDoneWithout = false;
    int m_changes = 0;
};
