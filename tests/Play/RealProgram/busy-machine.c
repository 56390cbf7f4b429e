// Loaded into the game, it lets software OpenGL meet the worst moment of a busy machine: every tenth time that a drawing
// thread has finished a scene, it rests before it unlocks the scene's fence, as if another process had taken the
// processor. A fence that is freed meanwhile ends the game at once; by itself that would crash it some time later.
#define _GNU_SOURCE
#include <dlfcn.h>
#include <pthread.h>
#include <stdlib.h>
#include <string.h>
#include <sys/prctl.h>
#include <unistd.h>

#define REST_MICROSECONDS 20000
#define RESTS_EVERY 10
#define CONDITION_IN_FENCE 48

extern void __libc_free(void *block);
static char *volatile resting;

int pthread_cond_broadcast(pthread_cond_t *condition) {
  static int (*original)(pthread_cond_t *);
  static int scenes;
  if (!original)
    original = dlvsym(RTLD_NEXT, "pthread_cond_broadcast", "GLIBC_2.3.2");
  int result = original(condition);
  char thread[16] = "";
  prctl(PR_GET_NAME, thread);
  if (strncmp(thread, "llvmpipe-", 9) == 0 && __atomic_add_fetch(&scenes, 1, __ATOMIC_RELAXED) % RESTS_EVERY == 0) {
    resting = (char *)condition - CONDITION_IN_FENCE;
    usleep(REST_MICROSECONDS);
    resting = NULL;
  }
  return result;
}

void free(void *block) {
  static const char message[] = "software OpenGL freed a fence that a drawing thread holds\n";
  if (block && block == resting) {
    ssize_t written = write(STDERR_FILENO, message, sizeof message - 1);
    _exit(written > 0 ? 3 : 4);
  }
  __libc_free(block);
}
