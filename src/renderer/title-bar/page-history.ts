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
  /** An engine without it offers no step. */
  navigation?: Pick<
    Navigation,
    'back' | 'forward' | 'canGoBack' | 'canGoForward' | 'addEventListener' | 'removeEventListener'
  > | null;
}

export function createPageHistory({ navigation }: PageHistoryParts): PageHistory {
  return {
    canGoBack: () => navigation?.canGoBack ?? false,
    canGoForward: () => navigation?.canGoForward ?? false,
    // Not the history's own steps: two of those in a row would cross the one that the workspace takes back to ask
    // about unsaved work. These make one step of both, as long as the first is not made.
    back: () => forgive(navigation?.back()),
    forward: () => forgive(navigation?.forward()),
    onChange(listener) {
      navigation?.addEventListener('currententrychange', listener);
      return () => navigation?.removeEventListener('currententrychange', listener);
    },
  };
}

/** A step fails when the page stays, or goes elsewhere meanwhile. */
function forgive(step: NavigationResult | undefined): void {
  step?.committed?.catch(() => {});
  step?.finished?.catch(() => {});
}
