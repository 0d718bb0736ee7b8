#pragma once
// Counts what is allocated, in builds with sanitizers; others skip the test:
//
//     COUNT_ALLOCATIONS();
//     DrawOneFrame();
//     EXPECT_EQ(allocations, 0u);
#include <cstddef>
#include <gtest/gtest.h>

inline std::size_t allocations = 0;

#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>

#define COUNT_ALLOCATIONS()                                                                                            \
    do {                                                                                                               \
        static const bool installed = __sanitizer_install_malloc_and_free_hooks(                                       \
            [](const volatile void*, std::size_t) { allocations++; }, [](const volatile void*) {});                    \
        ASSERT_TRUE(installed);                                                                                        \
        allocations = 0;                                                                                               \
    } while (false)
#else
#define COUNT_ALLOCATIONS() GTEST_SKIP() << "allocations are only counted with sanitizers"
#endif
