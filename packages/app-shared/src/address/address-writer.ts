export interface AddressWriter {
  /** Moves to an app's own path: a new step of the history, or with `replace` in place of the one showing. */
  write(path: string, options: { replace: boolean }): void;
  /** The path showing now, also one that was just written and is not drawn yet. */
  shownPath(): string;
}

/** What the writer knows of the page since the last draw. */
export interface DrawnPage {
  pathname: string;
  /** The app is on its way out, and the address already belongs to the next one. */
  leaving: boolean;
  navigate(path: string, options: { replace: boolean }): unknown;
}

/** What the writer hears of the router. */
export interface AddressSource {
  /** The path of the address now, or of the one that the page is on its way to. */
  path(): string;
  /** Tells of every new address, before a screen has drawn it. */
  onMove(moved: () => void): () => void;
  /** Works also after the app has gone, when the app's own `navigate` no longer does. */
  navigate: DrawnPage['navigate'];
}

export interface DrawnAddressWriter extends AddressWriter {
  drawn(page: DrawnPage): void;
  /** Call it when the writer's screen is mounted, and the returned function when it is unmounted. */
  stand(): () => void;
}

/**
 * The router moves at once, and the screens draw the move later. In between, a save whose answer comes in may
 * write or read the address, so the writer holds a path of its own, which every write and every move changes
 * at once. Without an `address` source, only the draws tell it of others' moves.
 */
export function createAddressWriter(firstPage: DrawnPage, address: AddressSource | null): DrawnAddressWriter {
  let page = firstPage;
  let isGone = false;

  // A save may end after its screen has gone. It then goes by the address that the person sees now, where the same app
  // may be open again.
  const pageNow = (): DrawnPage =>
    isGone && address ? { pathname: address.path(), leaving: false, navigate: address.navigate } : page;

  return {
    write(path, { replace }) {
      const now = pageNow();
      const isAnothersAddress = isGone && appIn(path) !== appIn(now.pathname);
      if (now.leaving || isAnothersAddress || decodedPath(path) === decodedPath(now.pathname)) return;
      page = { ...page, pathname: path };
      now.navigate(path, { replace });
    },
    shownPath: () => pageNow().pathname,
    drawn(next) {
      // A draw may be of an address that the router has left since.
      page = address ? { ...next, pathname: address.path() } : next;
    },
    stand() {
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

/** The router holds a path encoded, an app writes it as it reads. */
export function decodedPath(path: string): string {
  try {
    return decodeURI(path);
  } catch {
    return path;
  }
}
