/*
 * Builds the card of a linked page from the preview in a message's meta data. LinkCard::of() first
 * rules out messages that should have no card, then settles site and address, and from these the
 * icon and the picture's place. Values are read leniently, as the preview may hold any type under
 * any key.
 */
#include "link_card.h"

#include "utils/json.h"
#include "utils/public_links.h"
#include "utils/text_links.h"

using namespace Qt::StringLiterals;

namespace {

// Never cut: half an address leads elsewhere.
QString addressIn(const QJsonObject &page, QLatin1StringView key)
{
    return page[key].toVariant().toString().trimmed();
}

QString iconOf(const QJsonObject &page, const QUrl &address)
{
    for (const auto key : {"favicon_url"_L1, "icon_url"_L1}) {
        if (const QString icon = addressIn(page, key); !icon.isEmpty())
            return icon;
    }
    // Without an icon of its own the page gets the usual one of its site.
    const QString site = siteOf(address);
    if (site.isEmpty())
        return {};
    QUrl icon;
    icon.setScheme(address.scheme());
    icon.setHost(site);
    icon.setPath(u"/favicon.ico"_s);
    return icon.toString(QUrl::FullyEncoded);
}

void placePicture(LinkCard &card, const QJsonObject &page)
{
    const auto width = json::strictNumber(page["image_width"_L1]), height = json::strictNumber(page["image_height"_L1]);
    // An unknown size passes as large enough, so only a known small side or the type "icon" makes
    // the picture small.
    card.isLarge = !card.pictureUrl.isEmpty() && width.value_or(280) >= 280 && height.value_or(180) >= 180
        && page["type"_L1] != "icon"_L1;
    // 600 by 300 gives 2 and is cut to 1.9; if a side is unknown, 1.33 is taken. A large picture's
    // known height is at least 180, so nothing is divided by zero.
    if (card.isLarge)
        card.ratio = std::clamp(width && height ? *width / *height : 1.33, 0.6, 1.9);
}

} // namespace

QString LinkCard::textIn(const QJsonObject &page, QLatin1StringView key)
{
    constexpr qsizetype longest = 1000;     // far more than is shown
    // Cut before the spaces are simplified, so that a huge text costs little; leading spaces count
    // towards the 1000.
    return page[key].toVariant().toString().left(longest).simplified();
}

std::optional<LinkCard> LinkCard::of(const Message &message)
{
    const QJsonObject meta = message.meta.value_or(QJsonObject());
    const QJsonObject page = meta["link_preview"_L1].toObject();
    if (message.text.isEmpty() || page.isEmpty() || meta["no_link_preview"_L1] == true || !handleIn(message.text).isNull())
        return std::nullopt;
    const QUrl address(addressIn(page, "url"_L1));
    if (message.editedAt && !leadsTo(message.text, siteOf(address)))     // its author has taken the page out
        return std::nullopt;
    LinkCard card{.title = textIn(page, "title"_L1), .description = textIn(page, "description"_L1), .site = siteOf(address)};
    if (card.site.isEmpty())
        card.site = textIn(page, "site_name"_L1);
    else if (address.scheme() == "https"_L1 || address.scheme() == "http"_L1)
        card.address = address;
    // Takes card.address, which is set only for http and https, so the icon made up from it gets
    // no other scheme.
    card.iconUrl = iconOf(page, card.address);
    card.pictureUrl = addressIn(page, "image_url"_L1);
    placePicture(card, page);
    // An icon alone doesn't make a card.
    const bool isBare = card.title.isEmpty() && card.description.isEmpty() && card.site.isEmpty() && card.pictureUrl.isEmpty();
    return isBare ? std::nullopt : std::optional(card);
}
