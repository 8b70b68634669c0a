#pragma once

#include "upload_run.h"

// Sends a recorded round video. The first half of its progress is the compression.
class HoneycombUploadRun : public UploadRun
{
public:
    using UploadRun::UploadRun;

protected:
    QCoro::Task<Message> send() override;
    void failed(const UploadFailure &failure) override;
    void cancelled() override;

private:
    int duration() const;
};
