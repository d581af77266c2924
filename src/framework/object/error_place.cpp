#include "framework/object/error_place.h"

#include "framework/object/error.h"

void RethrowAt(std::u16string_view place) {
    if (place.empty()) throw;
    try {
        throw;
    } catch (const CFileException& caught) {
        if (!caught.fileName.empty()) throw;
        ThrowFileException(caught.cause, caught.systemError, place);
    } catch (const CException& caught) {
        const CXJExceptionI error = DescribeException(caught);
        if (!error.source.empty() || error.code == kXJOutOfMemory || error.code == kXJCancelled) throw;
        ThrowXJException(error.code, place, error.message);
    }
}
