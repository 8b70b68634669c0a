#include "profile_provider.h"

#include "services/transport/api_exception.h"
#include "services/transport/failure_words.h"

using namespace Qt::StringLiterals;

void ProfileProvider::begin()
{
    m_isLoading = true;
    m_error.clear();
    emit changed();
}

void ProfileProvider::end()
{
    m_isLoading = false;
    emit changed();
}

template<typename T>
QCoro::Task<std::optional<T>> ProfileProvider::run(QCoro::Task<T> operation)
{
    const Turn account = m_accounts.current();
    begin();
    QString error;
    try {
        std::optional<T> result = co_await operation;
        if (!account.isCurrent())
            co_return std::nullopt;
        end();
        co_return result;
    } catch (const ApiException &refusal) {
        error = QString::fromUtf8(refusal.what());
    } catch (const std::exception &failure) {
        error = u"Ошибка: "_s + failureWords(failure);
    }
    if (account.isCurrent()) {
        m_error = error;
        end();
    }
    co_return std::nullopt;
}

namespace {

QCoro::Task<bool> trueAfter(QCoro::Task<> operation)
{
    co_await operation;
    co_return true;
}

} // namespace

QCoro::Task<bool> ProfileProvider::done(QCoro::Task<> operation)
{
    const std::optional<bool> isDone = co_await run(trueAfter(std::move(operation)));
    co_return isDone.has_value();
}

QCoro::Task<bool> ProfileProvider::asked(QCoro::Task<QString> request)
{
    m_message.clear();
    const std::optional<QString> message = co_await run(noted(std::move(request)));
    co_return message.has_value();
}

QCoro::Task<QString> ProfileProvider::noted(QCoro::Task<QString> request)
{
    const Turn account = m_accounts.current();
    const QString message = co_await request;
    if (account.isCurrent())
        m_message = message;
    co_return message;
}

QCoro::Task<std::optional<User>> ProfileProvider::updateName(QString name) { return run(m_service.updateName(name)); }
QCoro::Task<std::optional<User>> ProfileProvider::updatePhoneHidden(bool isHidden) { return run(m_service.updatePhoneHidden(isHidden)); }
QCoro::Task<std::optional<User>> ProfileProvider::updateSearchable(bool isSearchable) { return run(m_service.updateSearchable(isSearchable)); }
QCoro::Task<std::optional<User>> ProfileProvider::updateBirthDate(QDate date) { return run(m_service.updateBirthDate(date)); }
QCoro::Task<std::optional<User>> ProfileProvider::confirmEmailChange(QString code) { return run(m_service.confirmEmailChange(code)); }
QCoro::Task<std::optional<User>> ProfileProvider::confirmPhone(QString phone, QString code) { return run(m_service.confirmPhone(phone, code)); }

QCoro::Task<QString> ProfileProvider::uploadAvatar(QString filePath)
{
    const std::optional<QString> address = co_await run(m_service.uploadAvatar(filePath));
    co_return address.value_or(QString());
}

QCoro::Task<bool> ProfileProvider::deleteAvatar() { return done(m_service.deleteAvatar()); }
QCoro::Task<bool> ProfileProvider::confirmPhoneChange(QString code) { return done(m_service.confirmPhoneChange(code)); }

QCoro::Task<bool> ProfileProvider::requestEmailChange(QString newEmail, QString password) { return asked(m_service.requestEmailChange(newEmail, password)); }
QCoro::Task<bool> ProfileProvider::requestPhoneVerify(QString phone) { return asked(m_service.requestPhoneVerify(phone)); }
QCoro::Task<bool> ProfileProvider::requestPhoneChange() { return asked(m_service.requestPhoneChange()); }
QCoro::Task<bool> ProfileProvider::requestPhoneSms(QString phone) { return asked(m_service.requestPhoneSms(phone)); }

QCoro::Task<QString> ProfileProvider::requestWaitCall(QString phone)
{
    m_message.clear();
    const std::optional<QString> number = co_await run(m_service.requestWaitCall(phone));
    co_return number.value_or(QString());
}

QCoro::Task<QJsonObject> ProfileProvider::checkWaitCall()
{
    QString error;
    try {
        const QJsonObject answer = co_await m_service.checkWaitCall();
        co_return answer;
    } catch (const std::exception &failure) {
        error = QString::fromUtf8(failure.what());
    }
    const QJsonObject failed{{"status", "error"}, {"message", error}};
    co_return failed;
}

void ProfileProvider::forgetAccount()
{
    m_accounts.next();
    m_isLoading = false;
    m_error.clear();
    m_message.clear();
    emit changed();
}
