#pragma once

#include "blockdb/storage/streams/comp_stream.h"
#include "framework/object/error.h"
#include "framework/util/error_report.h"
#include "framework/util/missing_data.h"

/// Remembers that a part of a file is damaged, so that it is not read again whenever somebody asks for it.
class CDamageMark {
public:
    /// Runs `read`, whose failure passes. False when it has failed before and would again. Most callers go on
    /// without the data, so developers are told here which file is damaged.
    template <class Read>
    bool Try(const CCompStream& file, Read&& read) {
        if (isDamaged_) return false;
        try {
            read();
            return true;
        } catch (const std::exception& caught) {
            isDamaged_ = !MayPass(caught);
            if (isDamaged_) ReportErrorAt(file.GetPath(), caught);
            CMissingData::Note();
            throw;
        }
    }

private:
    bool isDamaged_ = false;
};
