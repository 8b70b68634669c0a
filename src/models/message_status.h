#pragma once

#include <QString>

// How far a message has come, in the order in which it gets there: a later one is never taken back.
enum class MessageStatus { sending, failed, sent, delivered, read };

QString nameOf(MessageStatus status);                   // as the service and the database write it
MessageStatus messageStatusOf(QStringView name);        // anything unknown has been sent
