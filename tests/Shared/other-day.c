// Moves the date that .NET reads by LATER seconds, also in the processes that tests start. New files keep the real date.
// It finds tests that depend on the day on which they run:
//   gcc -shared -fPIC -o out/other-day.so tests/Shared/other-day.c
//   export LATER=$(($(date -d '2028-02-28 23:55Z' +%s) - $(date +%s)))
//   LD_PRELOAD=$PWD/out/other-day.so ./test
#define _GNU_SOURCE
#include <dlfcn.h>
#include <stdlib.h>
#include <string.h>
#include <time.h>

int clock_gettime(clockid_t clock, struct timespec *now) {
  static int (*original)(clockid_t, struct timespec *);
  if (!original)
    original = dlsym(RTLD_NEXT, "clock_gettime");
  int result = original(clock, now);
  const char *later = getenv("LATER");
  Dl_info caller;
  // SDL and the OpenGL driver count their waits from the date, so theirs stays.
  if (clock == CLOCK_REALTIME && later && dladdr(__builtin_return_address(0), &caller) &&
      strstr(caller.dli_fname, "libSystem.Native"))
    now->tv_sec += atol(later);
  return result;
}
