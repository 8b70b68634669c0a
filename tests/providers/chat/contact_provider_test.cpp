/*
 * Checks how contacts are searched, loaded and changed, from the provider through the contact
 * service to a scripted HTTP service. Events are emitted by hand, and answers can be held back
 * until something newer has happened. Several tests therefore follow one pattern: start a request,
 * wait until it has reached the service, change the state, release the answer and see that it does
 * not overwrite what came after. The last ones deal with the device's address book.
 */
#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "providers/chat/people/contact_provider.h"
#include "service/service.h"
#include "services/chat/contact_events.h"
#include "services/chat/contact_service.h"

using namespace std::chrono_literals;

class ContactProviderTest : public QObject
{
    Q_OBJECT

    struct Client : TestClient
    {
        using TestClient::TestClient;

        // The order matters, as members are built from top to bottom: the service needs the
        // address book, and the provider needs the service and the events.
        ScriptedAddressBook addressBook;
        ContactService service{api, addressBook};
        ContactEvents events;
        ContactProvider contacts{service, events};
    };

    // Time moves only by advance(), so a load can run into its limit without the test really
    // waiting.
    ManualClock m_clock;
    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<Client> m_client;
    standin::Id m_anna = 0;
    standin::Id m_boris = 0;

    ContactProvider &contacts() { return m_client->contacts; }

    static QStringList names(const QList<User> &people)
    {
        QStringList names;
        for (const User &person : people)
            names.append(person.name);
        return names;
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser("Anna");
        m_boris = m_service->addUser("Boris");
        m_service->makeContacts(m_anna, m_boris);
        m_client = std::make_unique<Client>(m_service->origin(), m_service->issueToken(m_anna));
    }

    void cleanup()
    {
        // The client goes before the service that it talks to.
        m_client.reset();
        m_service.reset();
    }

    // A null query means that no request may be made at all. A number is brought to the form +7
    // and ten digits: " 8 912 345 67 89" loses its spaces, and its leading 8 becomes +7. A full
    // number wins over the name beside it, while five digits count as a public number.
    void theTextDecidesWhatIsSearched_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("query");
        QTest::newRow("blank") << "  " << QString();
        QTest::newRow("begun number") << "+79" << QString();
        QTest::newRow("number") << " 8 912 345 67 89" << "phone=+79123456789";
        QTest::newRow("name with a number") << "Boris 9123456789" << "phone=+79123456789";
        QTest::newRow("public number") << "12345" << "zid=12345";
        // The ampersand belongs to the text and must be encoded, otherwise the service would see
        // two parameters.
        QTest::newRow("name") << "Bo&q=x" << "q=Bo&q=x";
        QTest::newRow("plus without digits") << "+a" << "q=+a";
    }

    void theTextDecidesWhatIsSearched()
    {
        QFETCH(QString, text);
        m_service->on("GET", "/users/search").answer(200, R"([{"id":7,"name":"Vera"}])");
        resultOf(contacts().searchGlobal(text));
        const auto requests = m_service->requests("GET", "/users/search");
        QString query;
        if (!requests.isEmpty()) {
            // Exactly one parameter: the search goes by phone, by public number or by name, not by
            // several at once.
            QCOMPARE(requests.last().query.queryItems().size(), 1);
            const QString key = requests.last().query.queryItems().first().first;
            query = key + '=' + requests.last().value(key);
        }
        QTEST(query, "query");
        QCOMPARE(names(contacts().searchResults()), query.isNull() ? QStringList() : QStringList("Vera"));
        QCOMPARE(contacts().foundUser().has_value(), !query.isNull());
        QVERIFY(!contacts().isSearching());
    }

    // The same answer serves both searches: people leave out the entry of type group, and
    // searchGroups() returns only that one. An empty list and a 404 both mean that nobody was
    // found, and neither may throw.
    void groupsAreNoPeopleAndNobodyIsNoFailure()
    {
        m_service->on("GET", "/users/search").answer(200, R"([{"id":7,"name":"Vera"},{"id":8,"type":"group"}])");
        resultOf(contacts().searchGlobal("ve"));
        QCOMPARE(names(contacts().searchResults()), QStringList("Vera"));
        QCOMPARE(resultOf(m_client->service.searchGroups("ve")).size(), 1);
        m_service->on("GET", "/users/search").answer(200, "[]");
        QVERIFY(!resultOf(m_client->service.searchByZid("1")));
        m_service->on("GET", "/users/search").answer(404);
        QVERIFY(!resultOf(m_client->service.searchByPhone("1")));
    }

    void anOlderSearchDoesNotReplaceANewerOne()
    {
        auto &slow = m_service->on("GET", "/users/search").once().answer(200, R"([{"id":7,"name":"Old"}])").hold();
        auto old = contacts().searchGlobal("old");
        // The held rule serves just one request. Waiting here makes sure that the old search has
        // used it up, so the new one gets the other answer.
        QTRY_COMPARE(slow.waiting(), 1);
        m_service->on("GET", "/users/search").answer(200, R"([{"id":8,"name":"New"}])");
        resultOf(contacts().searchGlobal("new"));
        slow.release();
        resultOf(std::move(old));
        QCOMPARE(names(contacts().searchResults()), QStringList("New"));
        QCOMPARE(contacts().foundUser()->name, "New");
    }

    // An accepted contact comes with an id only, so the provider loads the list to learn the name,
    // and passes the people on through loaded(). Renaming and removing need no request.
    void contactsFollowWhatIsHeardOfThem()
    {
        int absorbed = 0;
        connect(&contacts(), &ContactProvider::loaded, this, [&](const QList<User> &people) { absorbed += people.size(); });
        emit m_client->events.accepted(m_boris);
        QTRY_COMPARE(names(contacts().contacts()), QStringList("Boris"));
        QCOMPARE(absorbed, 1);

        int changes = 0;
        connect(&contacts(), &ContactProvider::changed, this, [&] { ++changes; });
        UserPatch patch;
        patch.userId = m_anna;
        patch.name = "Nobody's contact";
        emit m_client->events.userPatched(patch);
        emit m_client->events.removed(m_anna);
        // Anna is not in her own list, so news about her changes nothing and must stay silent. The
        // two changes counted at the end are Boris's new name and his removal.
        QCOMPARE(changes, 0);
        patch.userId = m_boris;
        patch.name = "Borya";
        emit m_client->events.userPatched(patch);
        QCOMPARE(names(contacts().contacts()), QStringList("Borya"));
        emit m_client->events.removed(m_boris);
        QVERIFY(contacts().contacts().isEmpty());
        QCOMPARE(changes, 2);
    }

    // After 8 seconds the load gives up and the earlier list stays. The held answer is an empty
    // list, so taking it late would wipe out Boris, which the last line would show.
    void aSlowLoadKeepsTheListAndALateAnswerIsIgnored()
    {
        resultOf(contacts().loadContacts());
        auto &slow = m_service->on("GET", "/contacts").once().answer(200, "[]").hold();
        auto load = contacts().loadContacts();
        QTRY_COMPARE(slow.waiting(), 1);
        QVERIFY(contacts().isLoading());
        m_clock.advance(8s);
        resultOf(std::move(load));
        QVERIFY(!contacts().isLoading());
        slow.release();
        // Gives the late answer time to arrive; without it the check could pass before there was
        // anything to ignore.
        rest();
        QCOMPARE(names(contacts().contacts()), QStringList("Boris"));
    }

    // The name changes by event while the list is under way, and the service itself still knows
    // the old one. The list that then arrives must not bring "Boris" back.
    void aListFromBeforeANewNameDoesNotTakeItBack()
    {
        auto &slow = m_service->on("GET", "/contacts").once().hold();
        auto load = contacts().loadContacts();
        QTRY_COMPARE(slow.waiting(), 1);
        emit m_client->events.userPatched({.userId = m_boris, .name = "Borya"});
        slow.release();
        resultOf(std::move(load));
        QCOMPARE(names(contacts().contacts()), QStringList("Borya"));
    }

    // Each action returns true or false instead of throwing, and the local lists follow only on
    // success: after the 500 Boris is still a contact, and the second try removes him. Unblocking
    // takes him off the blocked list without loading it again.
    void actionsAnswerWhetherTheServiceAgreed()
    {
        resultOf(contacts().loadContacts());
        QVERIFY(resultOf(contacts().blockUser(m_boris)));
        resultOf(contacts().loadBlockedUsers());
        QCOMPARE(names(contacts().blockedUsers()), QStringList("Boris"));
        QVERIFY(resultOf(contacts().unblockUser(m_boris)));
        QVERIFY(contacts().blockedUsers().isEmpty());

        m_service->on("DELETE", "/contacts/*").once().answer(500);
        QVERIFY(!resultOf(contacts().removeContact(m_boris)));
        QCOMPARE(contacts().contacts().size(), 1);
        QVERIFY(resultOf(contacts().removeContact(m_boris)));
        QVERIFY(contacts().contacts().isEmpty());
    }

    void anotherAccountDoesNotGetTheAnswersOfTheLast()
    {
        auto &slow = m_service->on("GET", "/contacts").once().hold();
        auto load = contacts().loadContacts();
        QTRY_COMPARE(slow.waiting(), 1);
        // reset() must both empty the state and cut off the load under way. Its answer, which
        // holds Boris, is for the former account, and isLoading() must not stay true because of
        // it.
        contacts().reset();
        slow.release();
        resultOf(std::move(load));
        QVERIFY(contacts().contacts().isEmpty() && !contacts().isLoading());
    }

    // Three spellings of one number become a single +79123456789, and "12345" is dropped as no
    // full phone number, so the request carries one entry.
    void theAddressBookIsMatchedOnceForEachNumber()
    {
        m_client->addressBook.numbers = QStringList{"8 (912) 345-67-89", "+7 912 345 67 89", "9123456789", "12345"};
        m_service->on("POST", "/contacts/sync").answer(200, R"({"matched_users":[{"id":7}]})");
        QCOMPARE(resultOf(m_client->service.syncDeviceContacts()).size(), 1);
        QCOMPARE(m_service->requests("POST", "/contacts/sync").last().body, QByteArray(R"({"phones":["+79123456789"]})"));

        m_service->forgetRequests();
        // Without permission the result is empty and no request goes out, not even one with an
        // empty list.
        m_client->addressBook.isGranted = false;
        QVERIFY(resultOf(m_client->service.syncDeviceContacts()).isEmpty());
        QVERIFY(m_service->requests("*", "/**").isEmpty());
    }

    // The desktop may have to start the program that keeps it.
    void aSlowAddressBookGoesToNoOtherAccount()
    {
        // Grants access at once but gives the numbers only when the test resolves them, which
        // leaves room to switch accounts in between.
        struct SlowAddressBook : AddressBook
        {
            QCoro::Task<bool> requestAccess() override { co_return true; }
            QCoro::Task<QStringList> phoneNumbers() override { return numbers.task(); }
            Deferred<QStringList> numbers;
        } slow;
        ContactService service(m_client->api, slow);
        auto sync = service.syncDeviceContacts();
        // Anna's numbers are still being read when Boris signs in. When they arrive, the sync must
        // end with AccountSwitchedException, because going on would send her address book under
        // his token.
        m_client->signIn(1, m_service->issueToken(m_boris));
        slow.numbers.resolve({"+7 912 345 67 89"});
        failureOf<AccountSwitchedException>(std::move(sync));
        QVERIFY(m_service->requests("POST", "/contacts/sync").isEmpty());
    }
};

QTEST_GUILESS_MAIN(ContactProviderTest)
#include "contact_provider_test.moc"
