export interface FontsSignal {
  /**
   * Calls the listener when fonts have loaded, because text may have another size now. Returns the function that
   * unsubscribes.
   */
  subscribe(listener: () => void): () => void;
  /** Resolves once no font is loading. Never rejects. */
  ready(): Promise<void>;
}

export function fontsLoadedSignal({ fonts }: Pick<Document, 'fonts'>): FontsSignal {
  return {
    subscribe(listener) {
      fonts.addEventListener('loadingdone', listener);
      return () => fonts.removeEventListener('loadingdone', listener);
    },
    ready: () =>
      fonts.ready.then(
        () => {},
        () => {},
      ),
  };
}
