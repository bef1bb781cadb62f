import { logError } from '@velmora/core/http/log-error';

/**
 * Starts something that the page does not need at first, when its code has loaded. Returns the function that stops
 * it.
 */
export function startLate<Code>(load: Promise<Code>, start: (code: Code) => () => void): () => void {
  let stop = () => {};
  let hasLeft = false;
  load.then(
    (code) => {
      if (!hasLeft) stop = start(code);
    },
    (error: unknown) => logError('A part of the page did not load.', error),
  );
  return () => {
    hasLeft = true;
    stop();
  };
}
