// Lets the threads of all tests wake late now and then, as if other processes had the processor. It finds tests whose result
// depends on how fast a thread or a server is:
//   gcc -shared -fPIC -o out/late-threads.so tests/Shared/late-threads.c && LD_PRELOAD=$PWD/out/late-threads.so ./test Play
#define _GNU_SOURCE
#include <dlfcn.h>
#include <pthread.h>
#include <stdlib.h>
#include <string.h>
#include <sys/epoll.h>
#include <sys/prctl.h>
#include <unistd.h>

#define LATE_PERCENT 6
#define USUAL_MILLISECONDS 60
#define LONGEST_MILLISECONDS 400

static void rest(void) {
  static __thread unsigned seed;
  if (!seed)
    seed = (unsigned)gettid();
  if (rand_r(&seed) % 100 >= LATE_PERCENT)
    return;
  char thread[16] = "";
  prctl(PR_GET_NAME, thread);
  if (strstr(thread, "GC") || strncmp(thread, "llvmpipe", 8) == 0)
    return;
  int longest = rand_r(&seed) % 10 ? USUAL_MILLISECONDS : LONGEST_MILLISECONDS;
  usleep(1000 * (rand_r(&seed) % longest));
}

static int rest_without(pthread_mutex_t *mutex, int result) {
  pthread_mutex_unlock(mutex);
  rest();
  pthread_mutex_lock(mutex);
  return result;
}

int pthread_cond_wait(pthread_cond_t *condition, pthread_mutex_t *mutex) {
  static int (*original)(pthread_cond_t *, pthread_mutex_t *);
  if (!original)
    original = dlvsym(RTLD_NEXT, "pthread_cond_wait", "GLIBC_2.3.2");
  return rest_without(mutex, original(condition, mutex));
}

int pthread_cond_timedwait(pthread_cond_t *condition, pthread_mutex_t *mutex, const struct timespec *until) {
  static int (*original)(pthread_cond_t *, pthread_mutex_t *, const struct timespec *);
  if (!original)
    original = dlvsym(RTLD_NEXT, "pthread_cond_timedwait", "GLIBC_2.3.2");
  return rest_without(mutex, original(condition, mutex, until));
}

int epoll_wait(int queue, struct epoll_event *events, int most, int timeout) {
  static int (*original)(int, struct epoll_event *, int, int);
  if (!original)
    original = dlsym(RTLD_NEXT, "epoll_wait");
  int result = original(queue, events, most, timeout);
  rest();
  return result;
}
