// Linked into every program. With GCC 12 the leak check crashes now and then on the thread-local storage of
// libraries that were loaded later, unless the sanitizer leaves that storage alone.
extern "C" [[gnu::visibility("default")]] const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}
