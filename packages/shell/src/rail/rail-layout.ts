import { NAVIGATION_RAIL_WIDTH } from '@velmora/core/workspace/navigation-rail-width';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface RailLayoutFlags {
  /** The person's choice on a desktop-wide screen, kept on the device. */
  desktopExpanded: boolean;
  /** The rail lies open over the page of a narrow screen. Never kept. */
  phoneExpanded: boolean;
  isDesktop: boolean;
}

export interface RailLayout extends RailLayoutFlags {
  expanded: boolean;
  /** The pixels that the rail takes from the page. */
  contentInset: number;
}

export interface RailLayoutState extends RailLayout {
  toggle(): void;
  closePhone(): void;
}

/** What the rail layout reads of the page. */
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

/** Lives as long as the page, so its media query is watched for good. */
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

/** A page that may not keep anything still has a rail, which starts narrow. */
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
    // The rail changes all the same, and the next page starts as the last one that was kept.
  }
}
