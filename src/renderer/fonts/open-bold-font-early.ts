// oxlint-disable-next-line import/default -- the build makes a worker of the file
import FontWorker from './font-worker?worker&inline';

/**
 * The browser opens a font when text first needs it, and the page stands still meanwhile: on Linux about 100 ms for
 * a Chinese font. The first app needs the bold one, so a worker has it opened while that app loads.
 * Called before the shell is mounted, it would hold the shell up instead.
 */
export function openBoldFontEarly(): void {
  new FontWorker().postMessage(`600 1rem ${getComputedStyle(document.documentElement).fontFamily}`);
}
