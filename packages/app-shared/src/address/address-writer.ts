export interface AddressWriter {
  /** Opens one of the app's own paths, as a new history entry or, with `replace`, in place of the current one. */
  write(path: string, options: { replace: boolean }): void;
  /** The current path. It may have been written just now, before the page is rendered for it. */
  shownPath(): string;
}

/** The address and the app as of the last render. */
export interface DrawnPage {
  pathname: string;
  /** True while the person is leaving the app. The address then belongs to the next app already. */
  leaving: boolean;
  navigate(path: string, options: { replace: boolean }): unknown;
}

/** The parts of the router that the writer uses. */
export interface AddressSource {
  /** The current path, or the one that the router is navigating to. */
  path(): string;
  /** Calls `moved` at every new address, before any screen is rendered for it. */
  onMove(moved: () => void): () => void;
  /** This also works after the app has been unmounted, when the app's own `navigate` no longer does. */
  navigate: DrawnPage['navigate'];
}

export interface DrawnAddressWriter extends AddressWriter {
  /** Must be called after each render. */
  drawn(page: DrawnPage): void;
  /** Must be called when the writer's screen is mounted. Returns the function to call when it is unmounted. */
  mount(): () => void;
}

/**
 * The router changes the address at once, but the screens are rendered for it later. In between, a finished save may
 * read or write the address, so the writer keeps a path of its own, which every change updates at once. Without an
 * `address` source, the writer learns of other changes only when it is rendered.
 */
export function createAddressWriter(firstPage: DrawnPage, address: AddressSource | null): DrawnAddressWriter {
  let page = firstPage;
  let isGone = false;

  // A save may end after its screen was unmounted. It then uses the current address, where the same app may be open
  // again.
  const pageNow = (): DrawnPage =>
    isGone && address ? { pathname: address.path(), leaving: false, navigate: address.navigate } : page;

  return {
    write(path, { replace }) {
      const now = pageNow();
      const belongsToOtherApp = isGone && appIn(path) !== appIn(now.pathname);
      if (now.leaving || belongsToOtherApp || decodedPath(path) === decodedPath(now.pathname)) return;
      page = { ...page, pathname: path };
      now.navigate(path, { replace });
    },
    shownPath: () => pageNow().pathname,
    drawn(next) {
      // The router may have left the address of this render already.
      page = address ? { ...next, pathname: address.path() } : next;
    },
    mount() {
      isGone = false;
      const stop = address?.onMove(() => {
        page = { ...page, pathname: address.path() };
      });
      return () => {
        isGone = true;
        stop?.();
      };
    },
  };
}

/** The first part of every address names its app. */
const appIn = (path: string) => path.split('/')[1];

/** The router keeps paths encoded, while apps write them as plain text. */
export function decodedPath(path: string): string {
  try {
    return decodeURI(path);
  } catch {
    return path;
  }
}
