#pragma once

// For a function with a loop over pixels: takes in all that the loop calls, and compiles it a second time for
// processors with AVX2; the loader picks the one that fits. The sanitizers can't run that early in a
// program's start, and clang does only one of the two.
#if defined(__x86_64__) && defined(__OPTIMIZE__) && !defined(__SANITIZE_ADDRESS__) && !defined(__clang__)
#define WIDE_LOOPS [[gnu::flatten, gnu::target_clones("default", "avx2")]]
#else
#define WIDE_LOOPS
#endif
