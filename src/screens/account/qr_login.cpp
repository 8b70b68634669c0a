/*
 * Keeps a QR sign-in code fresh and follows the phone that scans it. issue() fetches a session,
 * has it polled every 1.5 seconds and schedules its own successor; poll() passes answers to
 * take(), which shows the scan, signs in or starts over. m_codes outdates pending requests for a
 * code, while m_replaced keeps the previous session for another poll. classBegin() must come
 * before componentComplete(), as it creates the service.
 */
#include "qr_login.h"

#include "providers/account/auth_provider.h"
#include "providers/chat/chat_engine.h"
#include "providers/session_providers.h"
#include "services/transport/api_exception.h"
#include "services/transport/api_service.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

using namespace std::chrono_literals;

void QrLogin::classBegin()
{
    SessionProviders &providers = *engineObject<SessionProviders>(qmlEngine(this));
    m_auth = &providers.auth;
    m_service = std::make_unique<QrLoginService>(providers.api, providers.engine.device);
}

void QrLogin::componentComplete()
{
    inBackground(issue());
}

void QrLogin::setUnseen(bool isUnseen)
{
    // The flag is stored even when the method returns here. Once scanned, the phone carries on
    // without a visible code, so polling stays.
    if (std::exchange(m_isUnseen, isUnseen) == isUnseen || m_status == Scanned || m_status == Done || m_status == Unsupported)
        return;
    if (isUnseen) {
        // A code still being fetched is outdated too, and will not restart the timers when it
        // comes.
        m_codes.next();
        m_polls.stop();
        m_renewal.stop();
    } else {
        set(Loading);
        inBackground(issue());                              // the code before may have been scanned at the last moment
    }
}

void QrLogin::renew()
{
    m_session.reset();
    inBackground(issue());
}

void QrLogin::set(Status status, const QString &scannerName)
{
    m_status = status;
    m_scannerName = scannerName;
    emit changed();
}

QCoro::Task<> QrLogin::issue()
{
    constexpr auto ahead = 3s, shortest = 5s;               // a new code comes before the old one has run out
    const Turn code = m_codes.next();
    m_renewal.stop();
    if (!m_session) {
        m_polls.stop();
        set(Loading);
    }
    if (m_isUnseen)                                         // it comes when the window does
        co_return;
    std::optional<int> refusal;
    QrLoginService service = *m_service;                    // the keyring may answer when this is gone
    try {
        const QrLoginSession session = co_await service.create();
        if (!code.isCurrent())
            co_return;
        m_replaced = std::exchange(m_session, session);
        set(Pending);
        follow();
        // A ttl of 60 seconds renews after 57; one of 6 after 5, as 6 - 3 falls below the minimum.
        m_renewal.start(std::max<std::chrono::seconds>(session.ttl - ahead, shortest), [this] {
            if (m_status == Pending)
                inBackground(issue());
        });
        co_return;
    } catch (const ApiException &error) {
        refusal = error.status;
    } catch (const std::exception &error) {
        qInfo("[QR] no code: %s", error.what());
    }
    if (!code.isCurrent())
        co_return;
    m_polls.stop();
    set(refusal == 404 ? Unsupported : Offline);
}

void QrLogin::follow()
{
    m_polls.startRepeating(1500ms, [this] { inBackground(poll()); });
}

// While a password is being checked, no phone is heard: both would sign in, one into the other's account.
QCoro::Task<> QrLogin::poll()
{
    if (!m_session || m_isPolling || m_status == Done || m_auth->isSigningIn())
        co_return;
    const QrLoginSession asked = m_replaced ? *std::exchange(m_replaced, std::nullopt) : *m_session;
    // A turn of m_codes would not do: answers for an earlier code still count, so just the
    // object's life is tested.
    const QPointer<QrLogin> self(this);
    m_isPolling = true;
    bool isGone = false;
    std::optional<QrLoginStatus> answer;
    try {
        answer = co_await m_service->poll(asked);
    } catch (const ApiException &error) {
        isGone = error.status == 404 || error.status == 410;
    } catch (const std::exception &) {                      // the next one may get through
    }
    if (!self)
        co_return;
    m_isPolling = false;
    if (!m_session)
        co_return;
    if (m_auth->isSigningIn())
        answer.reset();                                     // it is asked for again
    const bool isShown = asked.token == m_session->token;
    // A lost code is renewed if it is the one on display. A replaced code whose poll failed
    // otherwise is kept for another try.
    if (isGone && isShown)
        renew();
    else if (!answer && !isGone && !isShown)
        m_replaced = asked;
    // A replaced code matters if it was scanned; a plain pending answer must not bring it back.
    // Past this line it becomes the session again, so further polls follow that phone.
    if (!answer || !(isShown || answer->isScanned()))
        co_return;
    m_session = asked;
    take(*answer);
}

void QrLogin::take(const QrLoginStatus &answer)
{
    if (answer.isScanned()) {
        // Outdates an issue() still waiting, which would otherwise put a new code over the scanned
        // one.
        m_codes.next();                                     // whoever holds the phone decides now
        m_renewal.stop();
    }
    if (answer.status == QLatin1String("scanned")) {
        if (!m_polls.isActive())                            // the window went just then
            follow();
        if (m_status != Scanned || answer.scannerName != m_scannerName)
            set(Scanned, answer.scannerName);
    } else if (answer.isConfirmed()) {
        m_polls.stop();
        set(Done);
        inBackground(signIn(answer));
    } else if (answer.status == QLatin1String("rejected") || answer.status == QLatin1String("expired")) {
        renew();
    }
}

QCoro::Task<> QrLogin::signIn(QrLoginStatus answer)
{
    // A failure renews unless a later code has taken over meanwhile.
    const Turn code = m_codes.current();
    const bool isSignedIn = co_await m_auth->loginWithSession(answer.authToken, *answer.user);
    if (!isSignedIn && code.isCurrent())
        renew();
}
