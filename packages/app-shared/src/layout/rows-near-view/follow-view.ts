import { flushSync } from 'react-dom';

/**
 * Calls `follow` whenever anything on the page scrolls, or the window has another size. What it changes is rendered
 * synchronously, because a jump would otherwise show an empty place. Returns the function that stops it.
 */
export function followView(follow: () => void): () => void {
  const listening = new AbortController();
  const options = { capture: true, passive: true, signal: listening.signal };
  const followNow = () => flushSync(follow);
  window.addEventListener('scroll', followNow, options);
  window.addEventListener('resize', followNow, options);
  return () => listening.abort();
}
