#include "Core/API/Files.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Files/FileErrors.h"
#include "Platform/Host/Ground/Files/FileSpec.h"
#include "Platform/Host/Ground/Files/FileWriter.h"
#include "Platform/Host/Ground/Streams/Stream.h"
#include "Platform/Host/Ground/Streams/Streams.h"

#include <cerrno>
#include <sys/stat.h>

namespace {
class FileInput : public Stream {
public:
    Status Open(const std::string& path) {
        file.reset(std::fopen(path.c_str(), "rbe"));
        struct stat what;
        if (!file || fstat(fileno(file.get()), &what) != 0) return LatestFileError();
        return S_ISDIR(what.st_mode) ? kBadFileName : kNoError;
    }

    Status Read(void* bytes, uint32_t count) override {
        errno = 0;
        if (std::fread(bytes, 1, count, file.get()) == count) return kNoError;
        return std::ferror(file.get()) ? LatestFileError() : kEndOfFile;
    }

private:
    struct Close {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    std::unique_ptr<std::FILE, Close> file;
};

class FileOutput : public Stream {
public:
    FileOutput(const FileSpec& spec, TypeCreator codes) : spec(spec), codes(codes) {}

    Status Open() { return writer.Open(spec.path); }
    Status Write(const void* bytes, uint32_t count) override { return writer.Write(bytes, count); }

    Status Finish(Status soFar) override {
        if (soFar) {
            writer.Discard();
            return soFar;
        }
        const Status status = writer.Finish();
        if (!status) StoreTypeCreator(spec.path, codes);
        return status;
    }

private:
    const FileSpec spec;
    const TypeCreator codes;
    FileWriter writer;
};

// Memory of a fixed size.
class Memory : public Stream {
public:
    Memory(void* bytes, uint32_t size, bool isOutput)
        : bytes(static_cast<uint8_t*>(bytes)), size(size), isOutput(isOutput) {}

    Status Read(void* into, uint32_t count) override {
        if (isOutput || count > size - position) return isOutput ? kBadParameter : kEndOfFile;
        MoveBytes(bytes + position, into, count);
        position += count;
        return kNoError;
    }

    Status Write(const void* from, uint32_t count) override {
        if (!isOutput || count > size - position) return isOutput ? kEndOfFile : kBadParameter;
        MoveBytes(from, bytes + position, count);
        position += count;
        return kNoError;
    }

    void* Range(uint32_t offset, uint32_t count) override {
        return offset <= size && count <= size - offset ? bytes + offset : nullptr;
    }

private:
    uint8_t* const bytes;
    const uint32_t size;
    const bool isOutput;
    uint32_t position = 0;
};

class GrowingBlock : public Stream {
public:
    explicit GrowingBlock(AnyBlock* block) : block(block) {}

    Status Write(const void* bytes, uint32_t count) override {
        const Status status = ResizeBlock(block, int64_t(written) + count);
        if (!status) MoveBytes(bytes, static_cast<char*>(static_cast<void*>(*block)) + written, count);
        return status;
    }

private:
    AnyBlock* const block;
};

// Gives out the stream when it could be opened.
Status Offer(Status status, std::unique_ptr<Stream> opened, StreamRef* stream) {
    *stream = status ? StreamRef{} : AddStream(std::move(opened));
    return status;
}

Status OpenInputFile(const FileSpec* file, StreamRef* stream) {
    auto input = std::make_unique<FileInput>();
    const Status status = input->Open(file->path);
    return Offer(status, std::move(input), stream);
}

Status CreateOutputFile(const FileSpec* file, StreamRef* stream, int32_t creation) {
    auto output = std::make_unique<FileOutput>(*file, CodesOfCreation(creation));
    const Status status = output->Open();
    return Offer(status, std::move(output), stream);
}
} // namespace

Status NewBlockStream(StreamRef* stream, AnyBlock* block) {
    *block = nullptr;
    const Status status = NewBlock(block, 0);
    return Offer(status, std::make_unique<GrowingBlock>(block), stream);
}

Status OpenMemoryInputStream(StreamRef* stream, const void* bytes, uint32_t size) {
    return Offer(kNoError, std::make_unique<Memory>(const_cast<void*>(bytes), size, false), stream);
}

static Status OpenMemoryOutputStream(StreamRef* stream, void* bytes, uint32_t size) {
    return Offer(kNoError, std::make_unique<Memory>(bytes, size, true), stream);
}

void BuildStreamOpening(StreamProcs& procs) {
    procs.OpenInputFile = OpenInputFile;
    procs.CreateOutputFile = CreateOutputFile;
    procs.NewBlockStream = NewBlockStream;
    procs.OpenMemoryInputStream = OpenMemoryInputStream;
    procs.OpenMemoryOutputStream = OpenMemoryOutputStream;
}
