/*
 * Starts the service, fills it with samples unless told not to, prints the address and the
 * sign-ins to stdout and then runs the event loop. Letters go to stderr as they come. The media
 * server is an extra: when it fails, a message says so and the service goes on.
 */
#include "domains/accounts.h"
#include "domains/calls.h"
#include "domains/phone.h"
#include "room/media_server.h"
#include "samples/lively_people.h"
#include "samples/sample_account.h"
#include "samples/sample_games.h"
#include "samples/sample_world.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QTextStream>
#include <QTimer>

using namespace standin;

// Codes that would be mailed or telephoned are printed; a call that the service waits for comes by itself.
static void tellLetters(World &world, const QString &origin)
{
    // origin is copied, because main's own ends with its try block; world is only referred to and
    // has to outlive the handler.
    world.accounts->onLetter = [&world, origin](const Letter &letter) {
        QTextStream out(stderr);
        out << "\nTo " << letter.to << ": " << letter.subject << '\n';
        if (!letter.code.isEmpty())
            out << "  code " << letter.code << '\n';
        if (!letter.link.isEmpty())
            out << "  " << origin << letter.link << '\n';
        // Without a code or a link, a call is what the letter announces. It holds no user id, so
        // the call goes to all users.
        if (!letter.code.isEmpty() || !letter.link.isEmpty())
            return;
        world.deadlines.after(std::chrono::seconds(6), [&world] {
            for (const auto &[id, user] : world.users)
                world.phone->receiveCall(id);
        });
    };
}

int main(int count, char **arguments)
{
    QCoreApplication application(count, arguments);
    QCommandLineParser options;
    options.setApplicationDescription("A messaging service with sample people, for trying the client out.");
    options.addHelpOption();
    options.addOption({"port", "The port on this machine; any free one by default.", "number", "0"});
    options.addOption({"empty", "Start without sample people and chats."});
    options.addOption({"still", "Nobody answers by themselves."});
    options.process(application);

    Service service;
    QTextStream out(stdout);
    try {
        // toUShort gives 0 for a text that is no port, which then counts like the default.
        const QString origin = service.start(options.value("port").toUShort());
        out << origin << '\n';
        if (!options.isSet("empty")) {
            for (const SignIn &signIn : addSampleWorld(service))
                out << "Sign in as " << signIn.name << ": " << signIn.email << ", " << signIn.password << '\n';
            addSampleAccountDetails(service);
            addSampleGames(service);
        }
        // exec() keeps main from ending, and without this the address could stay in the buffer all
        // that time.
        out.flush();
        service.with([&](World &world) { tellLetters(world, origin); });
    } catch (const std::exception &error) {
        QTextStream(stderr) << error.what() << '\n';
        return 1;
    }
    // Declared after service, so that it is destroyed before the service whose world it was given.
    std::unique_ptr<LivelyPeople> people;
    if (!options.isSet("still"))
        people = service.with([](World &world) { return std::make_unique<LivelyPeople>(world); });
    MediaServer media;
    // Both handlers are set before start(), which may call onFailure at once.
    media.onListening = [&] { service.with([&](World &world) { world.calls->useMediaServer(media.address(), media.secret()); }); };
    media.onFailure = [](const QString &why) { QTextStream(stderr) << "Calls ring, but nobody can be heard: " << why << '\n'; };
    media.start();
    QTimer tidying;
    QObject::connect(&tidying, &QTimer::timeout, [&] { service.forgetRequests(); });
    tidying.start(std::chrono::minutes(1));
    return application.exec();
}
