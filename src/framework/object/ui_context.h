#pragma once

#include <cstdint>

#include "framework/object/progress.h"
#include "platform/exceptions.h"

/// Asked again and again by long operations. They end with CUserException when the host wants to stop.
class CGenericBrkI {
public:
    virtual bool ShouldStop() = 0;
    void ThrowIfStopped() {
        if (ShouldStop()) throw CUserException();
    }

protected:
    ~CGenericBrkI() = default;
};

/// What a caller hands to a long operation to hear from it and to stop it. No host hears of the progress
/// today, by design: the component drops it and only passes on the wish to stop, see
/// com/router/router_context.h.
class CUIPacketType {
public:
    virtual ~CUIPacketType() = default;

    virtual XJ::CProgressCollI& GetProgressColl() = 0;
    virtual CGenericBrkI& GetBreaker() = 0;

    // Calls may nest.
    virtual void BeginBusy() = 0;
    /// False when it was not busy.
    virtual bool EndBusy() = 0;
};

/// For callers who want to hear nothing.
class CW32UICntxNull : public CUIPacketType {
public:
    XJ::CProgressCollI& GetProgressColl() override { return progress_; }
    CGenericBrkI& GetBreaker() override { return breaker_; }
    void BeginBusy() override { ++busy_; }
    bool EndBusy() override { return busy_ > 0 && busy_-- > 0; }

private:
    class NeverStop final : public CGenericBrkI {
        bool ShouldStop() override { return false; }
    };

    CNullProgressColl progress_;
    NeverStop breaker_;
    uint32_t busy_ = 0;
};

/// A context for an operation of several steps: each step believes to have the caller's progress for itself
/// and moves only its part of it.
class CUIMultipartPacketType final : public CUIPacketType, private XJ::CProgressCollI {
public:
    explicit CUIMultipartPacketType(CUIPacketType& outer) : outer_(outer) {}

    /// Opens one indicator of the caller's and divides it. False when the caller refuses it or the weights
    /// are refused.
    bool Start(std::span<const uint32_t> weights) {
        isAttached_ = parts_.AttachToCollection(outer_.GetProgressColl()) && parts_.SetParts(weights);
        return isAttached_;
    }
    /// Indicators made from now on belong to the next part; the last one stays.
    void NextPart() {
        if (part_ + 1 < parts_.GetPartCount()) ++part_;
    }

    XJ::CProgressCollI& GetProgressColl() override { return *this; }
    CGenericBrkI& GetBreaker() override { return outer_.GetBreaker(); }
    void BeginBusy() override { outer_.BeginBusy(); }
    bool EndBusy() override { return outer_.EndBusy(); }

private:
    std::unique_ptr<XJ::CProgressIndI> CreateIndicator(std::u16string_view text, uint32_t low,
                                                       uint32_t high) override {
        return isAttached_ ? parts_.CreatePartIndicator(part_, text, low, high)
                           : outer_.GetProgressColl().CreateIndicator(text, low, high);
    }

    CUIPacketType& outer_;
    COneProgressCollIm parts_;
    bool isAttached_ = false;
    uint32_t part_ = 0;
};
