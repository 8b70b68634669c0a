/*
 * Runs the map page of a shared place: it follows the place, offers rows of actions and lets the
 * owner of a share pick a destination. Clicks on rows come in through choose(). Picking goes from
 * startPicking() over adjust() to commit(), which asks for a title and a radius that
 * saveDestination() receives. Actions that wait are coroutines giving true or false, and report()
 * turns the result into a message. The share can end and the page can close during a wait, which
 * is why ids and turns are compared afterwards.
 */
#include "location_map.h"

#include "location_texts.h"
#include "platform/opener.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/location/live_location_provider.h"
#include "providers/location/locations.h"
#include "providers/session_providers.h"
#include "screens/settings/errand.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

void LocationMap::open(const QObject &from, const LiveLocation &location)
{
    engineObject<Navigator>(qmlEngine(&from))->push(u"LocationMapScreen"_s, {{u"location"_s, QVariant::fromValue(location)}});
}

void LocationMap::componentComplete()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    m_toast = engineObject<AppToast>(qmlEngine(this));
    // This must come first: the search keeps the place it is given here, and the chat id used
    // below is read from it.
    m_shown = m_location.value<LiveLocation>();
    m_search = new PlaceSearch(m_providers->locations.places, m_shown.place, this);
    connect(m_search, &PlaceSearch::hitsChanged, this, [this] {
        if (!m_search->hits().isEmpty())                    // in a low window the hint would lie over them
            m_toast->dismiss();
    });
    connect(&live(), &LiveLocationProvider::changed, this, &LocationMap::refresh);
    connect(&m_providers->chat, &ChatProvider::changed, this, &LocationMap::lookAtChat);
    connect(&m_providers->security, &SecurityProvider::changed, this, &LocationMap::lookAtChat);
    // Ages and remaining times change without a signal, so the rows are made anew each second.
    m_ageing.startRepeating(1s, [this] { refresh(); });
    // Remembered so that a chat which wasn't in the list at the start doesn't count as gone in
    // lookAtChat().
    m_wasListed = m_providers->chat.list().getChat(m_shown.chatId) != nullptr;
    refresh();
    emit changed();
    inBackground(live().loadChat(m_shown.chatId));
    DebugLogService::general(u"map screen open chat=%1 available=false"_s.arg(m_shown.chatId));
}

LiveLocationProvider &LocationMap::live() const
{
    return m_providers->locations.live;
}

MapKit::View LocationMap::view() const
{
    // The marker stays at the shared place while the camera may be elsewhere. The size is fixed,
    // and mapPixels relies on that as a CONSTANT property.
    return {.centre = m_camera.value_or(m_shown.place), .size = {600, 900}, .marker = m_shown.place};
}

// Compares the chat and not the message, so it also answers when the page was opened at another
// message of the same chat.
std::optional<LiveLocation> LocationMap::own() const
{
    const auto &own = live().ownBroadcast();
    return own && own->chatId == m_shown.chatId ? own : std::nullopt;
}

QString LocationMap::sharer() const
{
    const ChatPtr chat = m_providers->chat.list().getChat(m_shown.chatId);
    if (!chat)
        return {};
    const auto member = std::ranges::find(chat->members, m_shown.userId, &User::id);
    return member == chat->members.end() ? QString() : member->name;
}

QVariantList LocationMap::rows() const
{
    QVariantList rows;
    for (const MapRow &row : m_rows)
        rows.append(QVariant::fromValue(row));
    return rows;
}

QString LocationMap::banner() const
{
    return m_adjusted && !m_adjusted->title.isEmpty() ? fixedText<"placeAdjustNamed">().arg(m_adjusted->title) : fixedText<"placeAdjust">();
}

QVariantList LocationMap::radii()
{
    QVariantList choices;
    for (const int metres : {200, 500, 1000, 2000, 5000, 0})
        choices.append(QVariantMap{{u"metres"_s, metres}, {u"label"_s, metres ? location_text::radiusLabel(metres) : fixedText<"placeNoWarning">()}});
    return choices;
}

void LocationMap::refresh()
{
    const GeoPoint before = m_shown.place;
    // When the provider no longer holds the share, its last known state stays on the page.
    m_shown = live().of(m_shown.id).value_or(m_shown);
    if (m_shown.place != before)
        emit changed();
    // stopPicking() calls refresh() again, and that call makes the rows. It gets past this line
    // because m_isPicking is false by then.
    if (m_isPicking && !own())                              // the share has ended meanwhile
        return stopPicking();
    // A target being adjusted goes before the own share, and the own share before the single row
    // for a shown place.
    const QList<MapRow> rows = m_adjusted ? MapRow::whileAdjusting() : own() ? MapRow::ofOwn(*own()) : MapRow::ofShown(m_shown, sharer());
    if (std::exchange(m_rows, rows) != rows)
        emit rowsChanged();
}

void LocationMap::lookAtChat()
{
    if (m_providers->security.isChatLocked(m_shown.chatId) || (m_wasListed && !m_providers->chat.list().getChat(m_shown.chatId)))
        emit hidden();
}

// The names are those that MapRow gives its rows. The destination row has no branch by name and
// lands in the last two: with a destination set it asks for the menu, otherwise picking starts.
void LocationMap::choose(const QString &row)
{
    if (row == "commit"_L1)
        commit();
    else if (row == "cancel"_L1)
        stopPicking();
    else if (row == "extend"_L1)
        emit durationWanted();
    else if (row == "stop"_L1)
        inBackground(report(live().stop(), fixedText<"placeStopped">()));   // a refusal is told wherever the user is by then
    else if (row == "route"_L1)
        inBackground(report(openRoute(), {}, fixedText<"placeNoMaps">()));
    else if (own() && own()->destination)
        emit destinationMenuWanted();
    else
        startPicking();
}

void LocationMap::centre()
{
    // While a target is being adjusted, the target itself goes back to the shared place and keeps
    // its title.
    if (m_adjusted)
        return adjust({m_shown.place, m_adjusted->title});
    // A position still awaited in findMe() would otherwise move the camera away again.
    m_moves.next();
    m_camera.reset();
    emit changed();
}

void LocationMap::goToMe()
{
    inBackground(report(findMe(), {}, fixedText<"placeNoPosition">()));
}

QCoro::Task<bool> LocationMap::findMe()
{
    const Turn move = m_moves.next();
    const auto position = co_await live().currentPosition();
    // The check stands before any use of the page's members, since the page may be gone. Giving
    // true keeps report() silent, as goToMe() has no text for success.
    if (!move.isCurrent())                                  // the user has chosen another place meanwhile, or left
        co_return true;
    if (!position)
        co_return false;
    m_camera = GeoPoint{position->latitude, position->longitude};
    if (m_adjusted)
        m_adjusted->place = *m_camera;
    emit changed();
    co_return true;
}

QCoro::Task<bool> LocationMap::openRoute()
{
    // The exception becomes a plain false, so that report() can tell this failure like the others.
    try {
        co_await m_providers->locations.opener.openAddress(MapKit::routeUri(m_shown.place));
        co_return true;
    } catch (const OpenerError &) {
        co_return false;
    }
}

void LocationMap::extend(int seconds)
{
    inBackground(report(prolong(seconds), fixedText<"placeExtended">(), fixedText<"placeNotExtended">()));
}

// Under this question and those below, the share may have ended, and one of another chat's have come in its place.
QCoro::Task<bool> LocationMap::prolong(int seconds)
{
    if (!own())
        co_return false;
    co_return co_await live().extend(seconds);
}

void LocationMap::removeDestination()
{
    inBackground(report(clearDestination(), {}, fixedText<"placeNotSaved">()));
}

QCoro::Task<bool> LocationMap::clearDestination()
{
    if (!own())
        co_return false;
    // After the first wait only this reference and the locals are used, not the page's members.
    LiveLocationProvider &state = live();                   // outlives the page
    const qint64 id = own()->id;
    const bool hasNoDestination = co_await state.clearDestination();
    // Another share may have begun during the wait, and its checkpoint must stay.
    if (!state.ownBroadcast() || state.ownBroadcast()->id != id)
        co_return false;
    // This is tried even if the destination couldn't be cleared; success needs both.
    const bool hasNoCheckpoint = co_await state.clearCheckpoint();
    co_return hasNoDestination && hasNoCheckpoint;
}

void LocationMap::startPicking()
{
    m_isPicking = true;
    emit changed();
    say(fixedText<"placePickOnMap">(), false);
}

void LocationMap::stopPicking()
{
    m_isPicking = false;
    // The camera is reset only if there was a target. One that goToMe() moved without a target
    // stays where it is.
    if (std::exchange(m_adjusted, std::nullopt))
        m_camera.reset();
    m_search->setText({});
    emit changed();
    refresh();
}

void LocationMap::pickHit(int index)
{
    // The index comes from QML and is checked against the hits as they are now. The target is
    // built before adjust() empties them.
    if (index >= 0 && index < m_search->hits().size())
        adjust({m_search->hits()[index].place, m_search->hits()[index].title});
}

void LocationMap::pickAt(QPointF fromCentre)
{
    // The title of an earlier target is kept, so a found place can be shifted a little without
    // losing its name.
    if (m_isPicking)
        adjust({view().placeAt(fromCentre), m_adjusted ? m_adjusted->title : QString()});
}

void LocationMap::adjust(const GeoTarget &target)
{
    // Outdates a position still awaited in findMe(), which would move the new target.
    m_moves.next();
    m_toast->dismiss();                                     // the hint has done its work
    m_adjusted = target;
    m_camera = target.place;
    m_search->setText({});
    emit changed();
    refresh();
}

void LocationMap::commit()
{
    if (!m_adjusted || !own())
        return;
    // Copied first, since stopPicking() clears m_adjusted. The signal carries only the title and
    // the radius, so the place waits in m_picked for saveDestination().
    const GeoTarget target = *m_adjusted;
    const auto checkpoint = own()->checkpoint;
    m_picked = target.place;
    stopPicking();
    emit destinationWanted(target.title, checkpoint ? checkpoint->radiusM : Checkpoint::usualRadiusM);
}

void LocationMap::saveDestination(const QString &title, int radiusM)
{
    inBackground(report(setDestination({m_picked, title.trimmed()}, radiusM), fixedText<"placeDestinationSet">(), fixedText<"placeNotSaved">()));
}

// The distance for the warning is kept as a checkpoint at the destination.
QCoro::Task<bool> LocationMap::setDestination(GeoTarget target, int radiusM)
{
    if (!own())
        co_return false;
    LiveLocationProvider &state = live();
    const bool isSet = co_await state.setDestination(target.title, target.place);
    if (!isSet)
        co_return false;
    // 0 is the choice without a warning in radii(), so a checkpoint set earlier has to go.
    if (radiusM == 0)
        co_return co_await state.clearCheckpoint();
    co_return co_await state.setCheckpoint(radiusM, target.title, target.place);
}

// Who extends a share and leaves the map at once must still hear that it ends.
QCoro::Task<> LocationMap::report(QCoro::Task<bool> deed, QString done, QString failed)
{
    // The turn and the errand are both made before the wait, because afterwards the page they are
    // taken from may no longer exist.
    const Turn life = m_life.current();
    const Errand errand(qmlEngine(this));
    const bool isDone = co_await deed;
    // An open page shows the fitting text, if there is one. Once the page is gone, success stays
    // silent and a failure goes to the errand, its first letter lowered to follow the colon.
    if (const QString text = isDone ? done : failed; life.isCurrent() && !text.isEmpty())
        say(text, !isDone);
    else if (!isDone && !failed.isEmpty())
        errand.complain(fixedText<"placeIsLive">() + u": "_s + failed.first(1).toLower() + failed.mid(1));
}

void LocationMap::say(const QString &text, bool isError)
{
    // Three rows give 61 * 3 - 1 = 182, so the inset is 194 and the toast stays clear of the card.
    const qreal cardHeight = 61 * m_rows.size() - 1;
    m_toast->show(text, {.isError = isError, .bottomInset = cardHeight + 12});
}
