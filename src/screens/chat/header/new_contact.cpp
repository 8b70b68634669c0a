/*
 * Announces for four seconds that a contact was accepted, with the running timer itself as the
 * state.
 */
#include "new_contact.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/people/contact_actions.h"
#include "providers/session_providers.h"

using namespace std::chrono_literals;

void NewContact::refresh()
{
    const ChatPtr chat = listed() ? listed() : record();
    const QString accepted = QStringLiteral("accepted");
    const QString before = std::exchange(m_lastStatus, chat->contactStatus);
    // With no earlier status to compare, the banner decides; afterwards the step does:
    // "pending_in" to "accepted" is news, "accepted" to "accepted" isn't.
    const bool isNews = before.isEmpty() ? providers().chat.contacts().hasAcceptedBanner(chatId())
                                         : before != accepted && chat->contactStatus == accepted;
    // Refreshes during the four seconds must not start them afresh.
    if (isNews && !isAnnounced())
        announce();
}

void NewContact::announce()
{
    // Started before the signal, since isAnnounced() asks the timer.
    m_showing.start(4s, [this] {
        providers().chat.contacts().clearAcceptedBanner(chatId());
        emit changed();
    });
    emit changed();
}
