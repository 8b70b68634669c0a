#pragma once

#include "services/shell/notification_service.h"

class SessionProviders;

// What the program's state says to the questions of the notifications.
NotificationQuestions notificationAnswers(SessionProviders &all);
