#pragma once

#include "l10n/texts.h"
#include "utils/turns.h"

#include <QQmlParserStatus>

class AuthProvider;

// A form of the signed-out screens. It is checked when it is sent, never while somebody types.
class AccountForm : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ANONYMOUS
    Q_PROPERTY(QVariantMap fieldErrors READ fieldErrors NOTIFY changed)        // by field; none where a field is right
    Q_PROPERTY(QString error READ error NOTIFY changed)                        // of the whole form; "" when none
    Q_PROPERTY(bool isBusy READ isBusy NOTIFY changed)

public:
    QVariantMap fieldErrors() const;
    virtual QString error() const;
    virtual bool isBusy() const;
    // A failed sign-in or registration is no longer told.
    Q_INVOKABLE void clearError();

    void classBegin() override;
    void componentComplete() override {}

signals:
    void changed();
    void fieldsRefused();                                   // some were wrong when the form was sent

protected:
    using Text = QString (Texts::*)() const;                // of the interface, so that it follows the language
    using FieldErrors = QMap<QString, Text>;

    bool isRight(const FieldErrors &errors);                // shows them; a field without an error has none
    static Text passwordError(const QString &password);

    AuthProvider &auth() const { return *m_auth; }
    const Texts &texts() const { return *m_texts; }
    Turns m_life;

private:
    AuthProvider *m_auth = nullptr;
    Texts *m_texts = nullptr;
    FieldErrors m_fieldErrors;
};
