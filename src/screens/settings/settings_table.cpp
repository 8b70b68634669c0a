/*
 * Describes every row of the settings as data: what it shows now and what a press does. Each call
 * of settingsTable() reads the providers through a short-lived Table, which makes one list for
 * each card. The acts outlive that Table, so they hold the providers and plain values, never the
 * Table itself. Many acts have the next value fixed when the row is built, so the table has to be
 * made again after each change, or a second press would repeat the first.
 */
#include "settings_table.h"

#include "account_switches.h"
#include "l10n/texts.h"
#include "providers/account/auth_provider.h"
#include "providers/account/security_provider.h"
#include "providers/calls/call_settings_provider.h"
#include "providers/calls/calls.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/session_providers.h"
#include "providers/shell/cache_settings_provider.h"
#include "providers/transport/network_proxy_provider.h"
#include "screens/account/program_pin.h"
#include "theme/theme_provider.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"

using namespace Qt::StringLiterals;

namespace {

using Act = std::function<void()>;
using enum Setting::Kind;

template<typename Mode>
Mode nextOfThree(Mode mode)
{
    // Goes round 0, 1, 2 and back to 0, so the enum must have exactly these three values.
    return Mode((int(mode) + 1) % 3);
}

template<typename Mode>
QString labelOf(Mode mode, const QStringList &labels)       // in the order of the modes
{
    // There is no fallback: the list needs a label for each mode, in the enum's order, or the
    // index runs past its end.
    return labels[int(mode)];
}

// Gathers references to the engine's objects for the time of one build. The methods only read;
// changes happen later, when an act is called.
class Table
{
public:
    explicit Table(QQmlEngine &engine)
        : m_all(*engineObject<SessionProviders>(&engine)), m_texts(*engineObject<Texts>(&engine)),
          m_navigator(*engineObject<Navigator>(&engine)), m_switches(*engineObject<AccountSwitches>(&engine)),
          m_theme(*engineObject<ThemeProvider>(&engine)), m_locale(*engineObject<LocaleProvider>(&engine))
    {
    }

    QList<Setting> account() const
    {
        // The row shows the present language while its act sets the other one: with RU shown, a
        // press sets "en".
        const bool isRussian = m_texts.isRussian();
        return {
            {.kind = Link, .name = "myProfile", .icon = "person_outline", .title = text<"myProfile">(), .act = page("ProfileScreen")},
            {.kind = Link, .name = "password", .icon = "lock_outline", .title = text<"changePassword">(), .act = dialog("ChangePasswordDialog")},
            {.kind = Link, .name = "devices", .icon = "devices", .title = text<"devices">(), .act = page("DevicesScreen")},
            {.kind = Choice, .name = "language", .icon = "language", .title = text<"language">(), .value = isRussian ? "RU" : "EN",
             .act = std::bind(&LocaleProvider::setLocale, &m_locale, isRussian ? u"en"_s : u"ru"_s)},
        };
    }

    QList<Setting> privacy() const
    {
        // Without a signed-in user a default one stands in, so the rows can still be built; its
        // empty phone leaves the hidePhone row disabled.
        const User me = m_all.auth.user().value_or(User());
        // One flag chooses the hint, the label and the opposite mode to set, so that the three
        // agree.
        const bool isShake = m_chat.isShakeMode();
        CallSettingsProvider &calls = m_all.calls.settings;
        // Used only for the look of the row; flipIncomingCalls() reads the setting again when
        // pressed.
        const bool refusesCalls = calls.settings().incomingCallsDisabled;
        SecurityProvider &security = m_all.security;
        // Decides three rows. With a PIN the switch leads to its removal, and the row for changing
        // it appears; biometrics also need to be available. Without one the switch leads to the
        // setup and the other two are hidden. The switch itself sets nothing: it only opens the
        // page.
        const bool hasPin = security.pinEnabled();
        return {
            {.kind = Link, .name = "blockedUsers", .icon = "block", .title = text<"blockedUsers">(), .act = dialog("BlockedUsersDialog")},
            {.kind = Switch, .name = "hideFromSearch", .icon = "search_off", .title = text<"hideFromSearch">(), .isOn = !me.isSearchable,
             .act = std::bind(&AccountSwitches::flipSearchable, &m_switches)},
            {.kind = Switch, .name = "hidePhone", .icon = "phone_locked", .title = text<"hidePhoneNumber">(), .isOn = me.phoneHidden,
             .isEnabled = !me.phone.isEmpty(), .act = std::bind(&AccountSwitches::flipPhoneHidden, &m_switches)},
            {.kind = PlainChoice, .name = "hiddenChats", .icon = "visibility_off", .title = text<"hiddenChatsSetting">(),
             .subtitle = isShake ? text<"revealByShakingHint">() : text<"revealByPullingHint">(),        // neither gesture exists here
             .value = isShake ? text<"revealByShaking">() : text<"revealByPulling">(),
             .act = std::bind(&ChatSettingsProvider::setHiddenChatsRevealMode, &m_chat, isShake ? u"swipe"_s : u"shake"_s)},
            {.kind = Switch, .name = "blockCalls", .icon = refusesCalls ? "phone_disabled" : "phone", .title = text<"blockCalls">(),
             .isOn = refusesCalls, .tint = refusesCalls ? "danger" : "", .act = std::bind(&AccountSwitches::flipIncomingCalls, &m_switches)},
            {.kind = Switch, .name = "pin", .icon = "dialpad", .title = text<"programPinSetting">(), .isOn = hasPin,
             .act = pinPage(hasPin ? ProgramPin::Remove : ProgramPin::Setup)},
            {.kind = Action, .name = "changePin", .icon = "", .title = text<"changeProgramPin">(), .isShown = hasPin, .act = pinPage(ProgramPin::Change)},
            {.kind = LoneSwitch, .name = "biometrics", .icon = "fingerprint", .title = text<"biometricsSetting">(),
             .isOn = security.biometricsEnabled(), .isShown = hasPin && security.biometricsAvailable(),
             .act = std::bind(&SecurityProvider::setBiometrics, &security, !security.biometricsEnabled())},
        };
    }

    QList<Setting> appearance() const
    {
        // The theme's labels follow its modes: 0 is auto, 1 dark, 2 light. With dark shown, the
        // act holds mode 2, and after light it comes back to auto.
        return {
            {.kind = Choice, .name = "theme", .icon = "brightness_6", .title = text<"theme">(),
             .value = labelOf(m_theme.mode(), {text<"auto">(), text<"themeDark">(), text<"themeLight">()}),
             .act = std::bind(&ThemeProvider::setMode, &m_theme, nextOfThree(m_theme.mode()))},
            chatSwitch("sendOnEnter", "keyboard_return", text<"sendOnEnter">(), text<"sendOnEnterHint">()),
        };
    }

    QList<Setting> notifications() const
    {
        // Read once, so that label, icon, tint and next mode belong together. From off, which has
        // the last label, a press goes round to all.
        const NotificationMode mode = m_chat.notificationMode();
        const bool isOff = mode == NotificationMode::Off;
        return {
            {.kind = Choice, .name = "notifications", .icon = isOff ? "notifications_off" : "notifications_none", .title = text<"notifications">(),
             .value = labelOf(mode, {text<"all">(), text<"fromContactsOnly">(), text<"off">()}), .tint = isOff ? "danger" : "",
             .act = std::bind(&ChatSettingsProvider::setNotificationMode, &m_chat, nextOfThree(mode))},
            chatSwitch("soundEnabled", m_chat.soundEnabled() ? "volume_up" : "volume_off", text<"sounds">()),
            chatSwitch("notifyReactions", m_chat.notifyReactions() ? "favorite_border" : "heart_broken", text<"reactionNotifications">()),
            {.kind = Switch, .name = "notifyStories", .icon = "motion_photos_on", .title = text<"storyNotifications">(), .isOn = m_chat.notifyStories(),
             .act = std::bind(&AccountSwitches::flipStoryPushes, &m_switches)},
        };
    }

    QList<Setting> machine() const
    {
        // Only the automatic mode is shown as auto; any other reads as off. The order of the modes
        // is left to cycleMode(), which is asked at the press, unlike the performance row below,
        // whose next mode is fixed here. That row's tint follows liteMode() and not the chosen
        // mode, so it may be tinted under auto as well.
        const bool isSmart = m_all.network.mode() == NetworkProxyProvider::automatic;
        return {
            {.kind = Choice, .name = "smartConnect", .icon = "alt_route", .title = text<"smartConnectSetting">(), .subtitle = text<"optimalRoute">(),
             .value = isSmart ? text<"auto">() : text<"off">(), .tint = isSmart ? "smart" : "",
             .act = std::bind(&NetworkProxyProvider::cycleMode, &m_all.network)},
            {.kind = Choice, .name = "performance", .icon = "speed", .title = text<"performance">(), .subtitle = text<"performanceHint">(),
             .value = labelOf(m_chat.performanceMode(), {text<"auto">(), text<"on">(), text<"off">()}), .tint = m_chat.liteMode() ? "accent" : "",
             .act = std::bind(&ChatSettingsProvider::setPerformanceMode, &m_chat, nextOfThree(m_chat.performanceMode()))},
            chatSwitch("showInMenuBar", "web_asset", text<"showInMenuBar">(), text<"showInMenuBarHint">()),
            chatSwitch("autoTranscribe", "notes", text<"transcribeAtOnce">()),
            chatSwitch("fullscreenImages", "fullscreen", text<"fullscreenImages">()),
        };
    }

    QList<Setting> cache() const
    {
        CacheSettingsProvider &cache = m_all.cacheSettings;
        // While the size is being measured, dots stand in its place; the row changes once the
        // cache provider announces it and the table is built again.
        const QString used = text<"cacheUsed">() + u": "_s + (cache.isMeasuring() ? u"..."_s : cache.formattedSize());
        return {
            {.kind = Choice, .name = "cacheLimit", .icon = "data_usage", .title = text<"cacheLimit">(), .subtitle = used,
             .value = cache.formattedLimit(), .act = std::bind(&CacheSettingsProvider::cycleLimit, &cache)},
            {.kind = Action, .name = "clearCache", .icon = "delete_outline", .title = text<"clearCache">(), .tint = "danger",
             .act = [&cache] { inBackground(cache.clearCache()); }},
        };
    }

    QList<Setting> about() const
    {
        // The outer braces are the list and the inner ones its single Setting.
        return {{.kind = Link, .name = "about", .icon = "info_outline", .title = text<"about">(), .act = dialog("AboutDialog")}};
    }

private:
    // The key is a template argument, so an unknown one fails to compile.
    template<TextKey key>
    QString text() const { return m_texts.get<key>(); }

    Act page(const QString &name, const QVariantMap &properties = {}) const
    {
        // The navigator is captured by reference under a name of its own and the rest by copy.
        // Capturing this would leave the act with a Table that is gone by the time of the press.
        return [&navigator = m_navigator, name, properties] { navigator.push(name, properties); };
    }
    // The mode travels as a plain int, because it goes to the page in a QVariantMap.
    Act pinPage(ProgramPin::PinMode mode) const { return page(u"PinScreen"_s, {{u"mode"_s, int(mode)}}); }
    Act dialog(const QString &name) const
    {
        // Captures as page() does, and for the same reason, but opens a popup over the page
        // instead of pushing a new one.
        return [&navigator = m_navigator, name] { navigator.showPopup(name); };
    }

    // For the property of the chat settings with that name
    Setting chatSwitch(const char *name, const QString &icon, const QString &title, const QString &subtitle = {}) const
    {
        // The name has to match a property of ChatSettingsProvider exactly. Qt doesn't stop a
        // wrong one: reading gives an invalid value, thus false, and writing makes a dynamic
        // property. The act keeps the bare pointer, so pass only string literals. It sets the
        // opposite of what the row showed, not of the value at the press.
        const bool isOn = m_chat.property(name).toBool();
        return {.kind = Switch, .name = name, .icon = icon, .title = title, .subtitle = subtitle, .isOn = isOn,
                .act = [&chat = m_chat, name, isOn] { chat.setProperty(name, !isOn); }};
    }

    SessionProviders &m_all;
    // Initialised from m_all, so it must stay declared after it.
    ChatSettingsProvider &m_chat = m_all.chatSettings;
    const Texts &m_texts;
    Navigator &m_navigator;
    AccountSwitches &m_switches;
    ThemeProvider &m_theme;
    LocaleProvider &m_locale;
};

} // namespace

QList<QList<Setting>> settingsTable(QQmlEngine &engine)
{
    // Gone on return, while the settings and their acts live on in the cards.
    const Table table(engine);
    // The order here is the order of the cards in the dialog.
    return {table.account(), table.privacy(), table.appearance(), table.notifications(), table.machine(), table.cache(), table.about()};
}
