/** Goes back and forward through the addresses that the window has shown. */
export interface PageHistory {
  canGoBack(): boolean;
  canGoForward(): boolean;
  back(): void;
  forward(): void;
  /** Calls the listener each time the address changes. */
  onChange(listener: () => void): () => void;
}

export interface PageHistoryParts {
  /** If the browser does not have it, going back and forward is not offered. */
  navigation?: Pick<
    Navigation,
    'back' | 'forward' | 'canGoBack' | 'canGoForward' | 'addEventListener' | 'removeEventListener'
  > | null;
}

export function createPageHistory({ navigation }: PageHistoryParts): PageHistory {
  return {
    canGoBack: () => navigation?.canGoBack ?? false,
    canGoForward: () => navigation?.canGoForward ?? false,
    // Does not use `history.back()`: before the workspace asks about unsaved work, it undoes the navigation, and a
    // second quick click would interfere with that. With `navigation`, two clicks count as one while the first is
    // still being carried out.
    back: () => ignoreRejection(navigation?.back()),
    forward: () => ignoreRejection(navigation?.forward()),
    onChange(listener) {
      navigation?.addEventListener('currententrychange', listener);
      return () => navigation?.removeEventListener('currententrychange', listener);
    },
  };
}

/** The promise rejects if the page stays, or if another navigation begins meanwhile. Neither is an error. */
function ignoreRejection(step: NavigationResult | undefined): void {
  step?.committed?.catch(() => {});
  step?.finished?.catch(() => {});
}
