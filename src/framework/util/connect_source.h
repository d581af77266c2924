#pragma once

#include <utility>

#include "framework/util/at_end.h"

template <class Sink>
class CConnectSource;

/// A subscription, embedded in the subscriber: it hangs in one source at a time and leaves it when destroyed.
template <class Sink>
class CConnectSink {
public:
    explicit CConnectSink(Sink* target) : target_(target) {}
    CConnectSink(const CConnectSink&) = delete;
    CConnectSink& operator=(const CConnectSink&) = delete;
    ~CConnectSink() { Disconnect(); }

    void Disconnect() {
        if (source_) source_->RemoveSink(*this);
    }
    bool IsConnected() const { return source_ != nullptr; }

private:
    friend class CConnectSource<Sink>;

    Sink* target_;
    CConnectSource<Sink>* source_ = nullptr;
    CConnectSink* previous_ = nullptr;
    CConnectSink* next_ = nullptr;
};

/// Tells its subscribers about changes, in the order in which they came. Subscribers may come and go while a
/// notification runs; one raised from inside another continues it, so each subscriber is called once.
template <class Sink>
class CConnectSource {
public:
    CConnectSource() = default;
    CConnectSource(const CConnectSource&) = delete;
    CConnectSource& operator=(const CConnectSource&) = delete;
    ~CConnectSource() {
        while (first_)
            RemoveSink(*first_);
    }

    void AddSink(CConnectSink<Sink>& sink) {
        sink.Disconnect();
        sink.source_ = this;
        sink.previous_ = last_;
        (last_ ? last_->next_ : first_) = &sink;
        last_ = &sink;
        if (walking_ && !walkNext_) walkNext_ = &sink;
    }

    void RemoveSink(CConnectSink<Sink>& sink) {
        if (sink.source_ != this) return;
        if (walkNext_ == &sink) walkNext_ = sink.next_;
        (sink.previous_ ? sink.previous_->next_ : first_) = sink.next_;
        (sink.next_ ? sink.next_->previous_ : last_) = sink.previous_;
        sink.source_ = nullptr;
        sink.previous_ = sink.next_ = nullptr;
    }

    /// Calls `tell` with each subscriber.
    template <class Tell>
    void Notify(Tell tell) {
        if (!walking_) walkNext_ = first_;
        walking_ = true;
        const CAtEnd end([this] {
            walking_ = false;
            walkNext_ = nullptr;
        });
        while (walking_ && walkNext_) {
            Sink* target = std::exchange(walkNext_, walkNext_->next_)->target_;
            tell(*target);
        }
    }

private:
    CConnectSink<Sink>* first_ = nullptr;
    CConnectSink<Sink>* last_ = nullptr;
    CConnectSink<Sink>* walkNext_ = nullptr;
    bool walking_ = false;
};
