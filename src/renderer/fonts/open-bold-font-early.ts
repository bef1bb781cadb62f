// oxlint-disable-next-line import/default -- the build makes a worker of the file
import FontWorker from './font-worker?worker&inline';

/**
 * The browser loads a font when text first needs it, which blocks the page: on Linux for about 100 ms with a Chinese
 * font. The first app needs the bold font, so a worker loads it while that app's code is loading. Must not be called
 * before the shell is drawn, because it would delay the shell.
 */
export function openBoldFontEarly(): void {
  new FontWorker().postMessage(`600 1rem ${getComputedStyle(document.documentElement).fontFamily}`);
}
