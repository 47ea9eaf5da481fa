#include "Platform/GraphicsFilters/Pdf/ContentStream.h"

#include <cstdio>

namespace filters {
namespace {
struct Source {
    Session* session;
    fz_cookie* cookie;
    fz_stream* whole;
    int savedStates;     // to be told
    uint8_t *rest, *end; // of what was there when an error came

    static Source& Of(fz_stream* stream) { return *static_cast<Source*>(stream->state); }
};

int ReadNext(fz_context* context, fz_stream* stream, size_t most) {
    constexpr double kWorkForByte = 16;
    static uint8_t saveState[] = {'q', ' '};
    Source& source = Source::Of(stream);
    if (source.savedStates > 0) {
        --source.savedStates;
        stream->rp = std::begin(saveState);
        stream->wp = std::end(saveState);
    } else if (source.rest != source.end) {
        stream->rp = std::exchange(source.rest, source.end);
        stream->wp = source.end;
    } else {
        const size_t count = fz_available(context, source.whole, most);
        if (!source.session->Affords(kWorkForByte * double(count))) source.cookie->abort = 1;
        if (count == 0 || source.cookie->abort) return EOF;
        stream->rp = std::exchange(source.whole->rp, source.whole->wp);
        stream->wp = source.whole->wp;
        stream->pos += int64_t(count);
    }
    return *stream->rp++;
}

void Close(fz_context* context, void* source) {
    fz_drop_stream(context, static_cast<Source*>(source)->whole);
    fz_free(context, source);
}

void Append(fz_context* context, fz_stream* whole, pdf_obj* part, fz_cookie* cookie) {
    fz_try(context) {
        fz_concat_push_drop(context, whole, pdf_open_stream(context, part));
    }
    fz_catch(context) {
        if (cookie) ++cookie->errors;
    }
}
} // namespace

fz_stream* JoinedContents(fz_context* context, pdf_obj* contents, fz_cookie* cookie) {
    const bool isInParts = pdf_is_array(context, contents);
    const int count = isInParts ? pdf_array_len(context, contents) : 1;
    fz_stream* const whole = fz_open_concat(context, count, true);
    for (int i = 0; i < count; ++i) {
        pdf_obj* const part = isInParts ? pdf_array_get(context, contents, i) : contents;
        if (pdf_is_stream(context, part)) Append(context, whole, part, cookie);
    }
    return whole;
}

fz_stream* OpenContents(Session& session, fz_context* context, pdf_obj* contents, fz_cookie* cookie) {
    constexpr double kWorkForStream = 10'000;
    session.Affords(kWorkForStream);
    Source* const source = fz_malloc_struct(context, Source);
    source->session = &session;
    source->cookie = cookie;
    fz_stream* const stream = fz_new_stream(context, source, ReadNext, Close);
    source->whole = JoinedContents(context, contents, cookie);
    return stream;
}

void ReadOn(fz_stream* contents, int savedStates) {
    Source& source = Source::Of(contents);
    if (contents->rp != contents->wp && source.savedStates == 0) {
        source.rest = std::exchange(contents->rp, contents->wp);
        source.end = contents->wp;
    }
    source.savedStates = savedStates;
}

} // namespace filters
