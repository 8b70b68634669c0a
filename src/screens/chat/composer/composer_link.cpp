#include "composer_link.h"

#include "screens/chat/bubble/link_card.h"
#include "services/transport/api_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/text_links.h"

using namespace Qt::Literals::StringLiterals;
using namespace std::chrono_literals;

namespace {

QString firstFilled(std::initializer_list<QString> texts)
{
    const auto found = std::find_if(texts.begin(), texts.end(), [](const QString &text) { return !text.isEmpty(); });
    return found == texts.end() ? QString() : *found;
}

} // namespace

void ComposerLink::watch(const QString &text)
{
    m_pause.start(450ms, [this, text] { setAddress(firstPageIn(text)); });
}

void ComposerLink::setAddress(const QString &address)
{
    if (address == m_address)
        return;
    m_address = address;
    m_isDismissed = false;
    if (isLoading() && !m_asked.contains(address))
        inBackground(fetch(address));
    emit changed();
}

QCoro::Task<> ComposerLink::fetch(QString address)
{
    m_asked.insert(address);
    const Turn life = m_life.current();
    const std::optional<QJsonObject> preview = co_await m_api.fetchLinkPreview(address);
    if (!life.isCurrent())
        co_return;
    m_previews.insert(address, preview.value_or(QJsonObject()));
    if (address == m_address)
        emit changed();
}

PagePlate ComposerLink::plate() const
{
    const QJsonObject preview = m_previews.value(m_address);
    if (m_address.isEmpty() || m_isDismissed || (preview.isEmpty() && !isLoading()))
        return {};
    if (isLoading())
        return {.isShown = true, .title = fixedText<"linkPreviewLoading">(), .subtitle = m_address};
    const auto text = [&preview](QLatin1StringView key) { return LinkCard::textIn(preview, key); };
    return {.isShown = true,
            .title = firstFilled({text("site_name"_L1), siteOf(QUrl(m_address)), m_address}),
            .subtitle = firstFilled({text("title"_L1), text("description"_L1), m_address}),
            .pictureUrl = preview["image_url"_L1].toVariant().toString().trimmed()};
}

// The text may have changed since it was looked at: a page that is no longer in it must not go out.
QJsonObject ComposerLink::metaFor(const QString &text) const
{
    if (m_address.isEmpty() || firstPageIn(text) != m_address)
        return {};
    if (m_isDismissed)
        return {{"no_link_preview"_L1, true}};
    const QJsonObject preview = m_previews.value(m_address);
    return preview.isEmpty() ? QJsonObject() : QJsonObject{{"link_preview"_L1, preview}};
}

void ComposerLink::forget()
{
    m_pause.stop();
    setAddress({});
}

void ComposerLink::dismiss()
{
    m_isDismissed = true;
    emit changed();
}
