import { createListeners } from '@velmora/core/async/listeners';

/** The stored pictures that are used to draw the layers. Each address is loaded only once, unless that failed. */
export interface PictureSources {
  /** Returns null while the picture loads, and if that failed. The first call starts loading. */
  get(address: string): HTMLImageElement | null;
  hasFailed(address: string): boolean;
  /** Rejects if the picture cannot be loaded. */
  whenLoaded(address: string): Promise<HTMLImageElement>;
  /**
   * Calls the listener with each address whose picture has loaded or failed. Returns the function that unsubscribes.
   */
  subscribe(listener: (address: string) => void): () => void;
  /** Must be called when the connection is back. Loads the pictures again that have failed. */
  loadFailedAgain(): void;
  release(): void;
}

export function createPictureSources(load: (address: string) => Promise<HTMLImageElement>): PictureSources {
  const listeners = createListeners<[address: string]>();
  const loadings = new Map<string, Promise<HTMLImageElement>>();
  const loaded = new Map<string, HTMLImageElement>();
  const failed = new Set<string>();
  let isReleased = false;

  const whenLoaded = (address: string) => {
    const known = loadings.get(address);
    if (known) return known;
    const loading = load(address);
    loadings.set(address, loading);
    loading.then(
      (picture) => {
        if (isReleased) return;
        loaded.set(address, picture);
        listeners.tell(address);
      },
      () => {
        failed.add(address);
        if (!isReleased) listeners.tell(address);
      },
    );
    return loading;
  };

  return {
    get(address) {
      const picture = loaded.get(address);
      if (!picture && !isReleased) void whenLoaded(address);
      return picture ?? null;
    },
    hasFailed: (address) => failed.has(address),
    whenLoaded,
    subscribe: listeners.on,
    loadFailedAgain() {
      const addresses = [...failed];
      failed.clear();
      for (const address of addresses) {
        loadings.delete(address);
        void whenLoaded(address);
      }
    },
    release() {
      isReleased = true;
      loadings.clear();
      loaded.clear();
    },
  };
}
