import { ChromeRefusal } from '../chrome/cdp-connection';
import type { BrowserTabPage } from './chrome-tab-page';
import type { PageDriver } from './page-driver';
import { requestStopped } from './wait-for';

/**
 * The page's driver for the length of one request. Its commands fail once the request has stopped, or while the page
 * shows a dialog or has crashed. So a long text is not typed on after a cancel, and no command waits in vain.
 */
export function requestDriver(
  { driver, holdups }: Pick<BrowserTabPage, 'driver' | 'holdups'>,
  stop: AbortSignal,
): PageDriver {
  const waiting = new Set<(error: Error) => void>();
  const failWaiting = (error: Error) => waiting.forEach((fail) => fail(error));
  let unsubscribe = () => {};
  stop.addEventListener('abort', () => failWaiting(requestStopped()), { once: true });
  const focused = driver.setFocused(true);

  return {
    ...driver,
    send: <Result>(method: string, params?: object) =>
      new Promise<Result>((resolve, reject) => {
        if (stop.aborted) {
          // If the mouse button stayed pressed, the next click would drag along what it has pressed, such as a card.
          if (params && 'type' in params && params.type === 'mouseReleased')
            driver.send(method, params).catch(() => {});
          throw requestStopped();
        }
        const holdup = holdups.current();
        if (holdup !== null) throw new Error(holdup);

        const fail = (error: unknown) => {
          forget();
          reject(error);
        };
        const forget = () => waiting.delete(fail) && waiting.size === 0 && unsubscribe();
        if (waiting.size === 0) unsubscribe = holdups.onBegin((words) => failWaiting(new Error(words)));
        waiting.add(fail);
        focused
          .then(() => driver.send<Result>(method, params))
          .then((result) => {
            forget();
            resolve(result);
          }, fail);
      }),
  };
}

/**
 * Returns a driver that works as long as the page shows the same document. In the next document, another element may
 * have the same id, and Chrome would then respond about that one.
 */
export function driverOfThisDocument(driver: PageDriver): PageDriver {
  const { documentNumber } = driver;
  const first = documentNumber();
  const mustBeThere = () => {
    if (documentNumber() !== first)
      throw new ChromeRefusal('The page went to another document, and the element is detached.');
  };
  return {
    ...driver,
    async send<Result>(method: string, params?: object) {
      const result = await driver.send<Result>(method, params).catch((error: unknown) => {
        mustBeThere();
        throw error;
      });
      // Input is exempt, because it may itself have opened the next document. The input gate checks it.
      if (!method.startsWith('Input.')) mustBeThere();
      return result;
    },
  };
}
