#include "platform/host_notifier.h"

namespace tsrn {
namespace {

constexpr std::chrono::milliseconds kModalWindowPollInterval{50};

}  // namespace

bool HostNotifier::Post(const Notification& notification) {
    if (!listener) return false;
    waiting_.push_back(notification);
    delivery_.Start({}, [this] { DeliverOldest(); });
    return true;
}

void HostNotifier::DeliverOldest() {
    // The library refuses all calls while a modal window waits, so the host could not act on the news.
    const bool mustWait = IsModalWindowOpen();
    delivery_.Start(mustWait ? kModalWindowPollInterval : std::chrono::milliseconds(), [this] { DeliverOldest(); });
    if (mustWait) return;

    const Notification notification = waiting_.front();
    waiting_.pop_front();
    if (waiting_.empty()) delivery_.Stop();
    // The host may stop the library, and so destroy this object, while it is being called.
    if (const auto notify = listener) notify(notification);
}

}  // namespace tsrn
