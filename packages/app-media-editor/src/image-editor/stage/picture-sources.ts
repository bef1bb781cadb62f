import { createListeners } from '@velmora/core/async/listeners';

/** The stored pictures of one drawing of the layers. Each address is loaded once, and never again after it failed. */
export interface PictureSources {
  /** Null while it loads, and after it failed. The first question begins to load it. */
  get(address: string): HTMLImageElement | null;
  hasFailed(address: string): boolean;
  /** Rejects when the picture cannot be loaded. */
  whenLoaded(address: string): Promise<HTMLImageElement>;
  /** Names each address whose picture has loaded or failed. Returns what unsubscribes. */
  subscribe(listener: (address: string) => void): () => void;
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
    release() {
      isReleased = true;
      loadings.clear();
      loaded.clear();
    },
  };
}
