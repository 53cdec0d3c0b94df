/** Work that waits until it wasn't asked for again for a while. */
export function whenQuiet(quietMs: number, work: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const cancel = () => {
    clearTimeout(timer);
    timer = undefined;
  };
  return {
    ask() {
      cancel();
      timer = setTimeout(() => {
        timer = undefined;
        work();
      }, quietMs);
    },
    cancel,
    /** Does it now when it is still waiting. */
    finish() {
      if (!timer) return;
      cancel();
      work();
    },
  };
}
