import { NAVIGATION_RAIL_WIDTH } from '@velmora/core/workspace/navigation-rail-width';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface RailLayoutFlags {
  /** Whether the person has expanded the rail on a wide screen. Stored on the device. */
  desktopExpanded: boolean;
  /** Whether the rail is open over the page on a narrow screen. Never stored. */
  phoneExpanded: boolean;
  isDesktop: boolean;
}

export interface RailLayout extends RailLayoutFlags {
  expanded: boolean;
  /** The width in pixels by which the rail makes the page narrower. */
  contentInset: number;
}

export interface RailLayoutState extends RailLayout {
  toggle(): void;
  closePhone(): void;
}

/** The parts of the page that the rail layout uses. */
export interface RailEnvironment {
  storage(): Pick<Storage, 'getItem' | 'setItem'>;
  matchMedia(query: string): RailMediaQuery;
}

export interface RailMediaQuery {
  readonly matches: boolean;
  addEventListener(type: 'change', listener: (change: { matches: boolean }) => void): void;
}

export const DESKTOP_QUERY = '(min-width: 768px)';
export const RAIL_EXPANDED_KEY = 'workspace:navigationRailExpanded';

/** Exists as long as the page, so its media query is never unsubscribed. */
export function createRailLayoutStore(environment: RailEnvironment): StoreApi<RailLayoutState> {
  const desktop = environment.matchMedia(DESKTOP_QUERY);

  const store = createStore<RailLayoutState>()((set, get) => {
    const change = (flags: Partial<RailLayoutFlags>) => set(laidOut({ ...get(), ...flags }));
    return {
      ...laidOut({
        desktopExpanded: readExpanded(environment),
        phoneExpanded: false,
        isDesktop: desktop.matches,
      }),
      toggle() {
        const { isDesktop, desktopExpanded, phoneExpanded } = get();
        if (!isDesktop) return change({ phoneExpanded: !phoneExpanded });
        change({ desktopExpanded: !desktopExpanded });
        keepExpanded(environment, !desktopExpanded);
      },
      closePhone: () => change({ phoneExpanded: false }),
    };
  });

  desktop.addEventListener('change', ({ matches }) => {
    store.setState((state) => laidOut({ ...state, isDesktop: matches, phoneExpanded: false }));
  });
  return store;
}

export function laidOut({ desktopExpanded, phoneExpanded, isDesktop }: RailLayoutFlags): RailLayout {
  const expanded = isDesktop ? desktopExpanded : phoneExpanded;
  const { wide, narrow } = NAVIGATION_RAIL_WIDTH;
  return {
    desktopExpanded,
    phoneExpanded,
    isDesktop,
    expanded,
    contentInset: isDesktop && expanded ? wide : narrow,
  };
}

/** In a page that cannot store anything, the rail starts collapsed. */
function readExpanded(environment: RailEnvironment): boolean {
  try {
    return environment.storage().getItem(RAIL_EXPANDED_KEY) === '1';
  } catch {
    return false;
  }
}

function keepExpanded(environment: RailEnvironment, expanded: boolean): void {
  try {
    environment.storage().setItem(RAIL_EXPANDED_KEY, expanded ? '1' : '0');
  } catch {
    // The rail still changes, but the next page starts with the last stored value.
  }
}
