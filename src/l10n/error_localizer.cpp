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
        {{{"invalid credentials", "these credentials do not match"}}, &Texts::errorInvalidCredentials},
        {{{"неверный"}, {"пароль"}}, &Texts::errorInvalidCredentials},
        {{{"account"}, {"block"}}, &Texts::errorAccountBlocked},
        {{{"аккаунт"}, {"заблокирован"}}, &Texts::errorAccountBlocked},
        {{{"email"}, {"already been taken", "уже"}}, &Texts::errorEmailTaken},
        {{{"zid"}, {"already been taken", "уже"}}, &Texts::errorZidTaken},
        {{{"email"}, {"required", "обязательно"}}, &Texts::errorEmailRequired},
        {{{"name"}, {"required"}}, &Texts::errorNameRequired},
        {{{"имя"}, {"обязательно"}}, &Texts::errorNameRequired},
        {{{"password"}, {"required"}}, &Texts::errorPasswordRequired},
        {{{"пароль"}, {"обязательно"}}, &Texts::errorPasswordRequired},
        {{{"password"}, {"confirmation", "does not match"}}, &Texts::passwordsDoNotMatch},
        {{{"пароли не совпадают"}}, &Texts::passwordsDoNotMatch},
        {{{"email"}, {"valid", "format"}}, &Texts::errorInvalidEmail},
        {{{"некорректный email"}}, &Texts::errorInvalidEmail},
        {{{"password"}, {"short", "at least", "minimum", "must be"}}, &Texts::errorPasswordTooShort},
        {{{"too many", "throttle", "rate limit", "слишком много"}}, &Texts::errorTooManyAttempts},
        {{{"not found", "не найден"}}, &Texts::errorUserNotFound},
        {{{"unauthenticated"}}, &Texts::errorSessionExpired},
        {{{"socketexception", "network", "timeout", "timed out"}}, &Texts::errorNetwork},
        {{{"connection"}, {"refused"}}, &Texts::errorNetwork},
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
        return texts.errorSessionExpired();
    for (const Rule &rule : rules()) {
        if (std::all_of(rule.holds.begin(), rule.holds.end(), [&](const Words &words) { return holdsOneOf(lowered, words); }))
            return (texts.*rule.text)();
    }
    return message;
}
