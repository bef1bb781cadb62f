/** The steps through the addresses that the window showed. */
export interface PageHistory {
  canGoBack(): boolean;
  canGoForward(): boolean;
  back(): void;
  forward(): void;
  /** Hears each address that takes the place of another. */
  onChange(listener: () => void): () => void;
}

export interface PageHistoryParts {
  history: Pick<History, 'back' | 'forward'>;
  /** An engine without it offers no step. */
  navigation?: Pick<
    Navigation,
    'canGoBack' | 'canGoForward' | 'addEventListener' | 'removeEventListener'
  > | null;
}

export function createPageHistory({ history, navigation }: PageHistoryParts): PageHistory {
  return {
    canGoBack: () => navigation?.canGoBack ?? false,
    canGoForward: () => navigation?.canGoForward ?? false,
    // The page's own steps: the workspace hears them as a browser's, and asks about unsaved work first.
    back: () => history.back(),
    forward: () => history.forward(),
    onChange(listener) {
      navigation?.addEventListener('currententrychange', listener);
      return () => navigation?.removeEventListener('currententrychange', listener);
    },
  };
}
