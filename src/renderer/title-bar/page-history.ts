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
    // Not `history.back()`: before it asks about unsaved work, the workspace undoes the step, and a second quick press
    // would get in the way of that. Here, two presses make one step for as long as the first is under way.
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
