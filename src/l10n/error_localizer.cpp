#include "error_localizer.h"

#include "texts.h"

namespace {

using Words = std::vector<const char *>;
using Text = QString (Texts::*)() const;

struct Rule
{
    std::vector<Words> holds;               // one word of each group
    Text text;
};

// The first rule that fits gives the text, so their order counts.
const std::vector<Rule> &rules()
{
    static const std::vector<Rule> all{
        {{{"invalid credentials", "these credentials do not match"}}, &Texts::get<"errorInvalidCredentials">},
        {{{"неверный"}, {"пароль"}}, &Texts::get<"errorInvalidCredentials">},
        {{{"account"}, {"block"}}, &Texts::get<"errorAccountBlocked">},
        {{{"аккаунт"}, {"заблокирован"}}, &Texts::get<"errorAccountBlocked">},
        {{{"email"}, {"already been taken", "уже"}}, &Texts::get<"errorEmailTaken">},
        {{{"zid"}, {"already been taken", "уже"}}, &Texts::get<"errorZidTaken">},
        {{{"email"}, {"required", "обязательно"}}, &Texts::get<"errorEmailRequired">},
        {{{"name"}, {"required"}}, &Texts::get<"errorNameRequired">},
        {{{"имя"}, {"обязательно"}}, &Texts::get<"errorNameRequired">},
        {{{"password"}, {"required"}}, &Texts::get<"errorPasswordRequired">},
        {{{"пароль"}, {"обязательно"}}, &Texts::get<"errorPasswordRequired">},
        {{{"password"}, {"confirmation", "does not match"}}, &Texts::get<"passwordsDoNotMatch">},
        {{{"пароли не совпадают"}}, &Texts::get<"passwordsDoNotMatch">},
        {{{"email"}, {"valid", "format"}}, &Texts::get<"errorInvalidEmail">},
        {{{"некорректный email"}}, &Texts::get<"errorInvalidEmail">},
        {{{"password"}, {"short", "at least", "minimum", "must be"}}, &Texts::get<"errorPasswordTooShort">},
        {{{"too many", "throttle", "rate limit", "слишком много"}}, &Texts::get<"errorTooManyAttempts">},
        {{{"not found", "не найден"}}, &Texts::get<"errorUserNotFound">},
        {{{"unauthenticated"}}, &Texts::get<"errorSessionExpired">},
        {{{"socketexception", "network", "timeout", "timed out"}}, &Texts::get<"errorNetwork">},
        {{{"connection"}, {"refused"}}, &Texts::get<"errorNetwork">},
        {{{"disk is full", "disk i/o error"}}, &Texts::get<"nothingStored">},
    };
    return all;
}

bool holdsOneOf(const QString &text, const Words &words)
{
    return std::any_of(words.begin(), words.end(), [&](const char *word) { return text.contains(QString::fromUtf8(word)); });
}

} // namespace

QString translateApiError(const QString &message, const Texts &texts)
{
    const QString lowered = message.toLower().trimmed();
    if (lowered == QLatin1String("unauthorized"))           // and nothing more: no other rule knows it
        return texts.get<"errorSessionExpired">();
    for (const Rule &rule : rules()) {
        if (std::all_of(rule.holds.begin(), rule.holds.end(), [&](const Words &words) { return holdsOneOf(lowered, words); }))
            return (texts.*rule.text)();
    }
    return message;
}
