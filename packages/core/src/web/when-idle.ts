const MOST_WAIT_MS = 3000;
const WAIT_WITHOUT_IDLE_CALLBACK_MS = 1500;

/** Runs the task when the browser is idle, but at the latest after a few seconds. */
export function whenIdle(task: () => void): void {
  if (typeof window.requestIdleCallback === 'function') {
    window.requestIdleCallback(task, { timeout: MOST_WAIT_MS });
  } else {
    setTimeout(task, WAIT_WITHOUT_IDLE_CALLBACK_MS);
  }
}
