/**
 * What the stand-in lets its pages draw, because there is no Electron that does it: menus, dialogs, views over the
 * page, and the marks of a search. Its script runs in each page, in an isolated world that the page cannot see.
 */
export interface Desk {
  /** Settles with the index of the chosen item, or null if the menu was closed without a choice. */
  showMenu(items: DeskMenuItem[], at: { x: number; y: number }): Promise<number | null>;
  closeMenu(): void;
  /** Settles with the index of the pressed button. */
  showMessage(box: DeskMessage): Promise<number>;
  /** Settles with a path, or null if it was cancelled. */
  askForPath(box: { title: string; path: string }): Promise<string | null>;

  layView(view: DeskView): void;
  removeView(id: number): void;
  /** Gives the focus to a view, or back to the element of the page that had it before. */
  focusView(id: number | null): void;

  find(text: string, options: { forward: boolean; fresh: boolean }): { active: number; matches: number };
  stopFind(): void;
}

export interface DeskMenuItem {
  /** Null for a separator. */
  label: string | null;
  key: string;
  enabled: boolean;
  /** The level of the submenu, 0 for the menu's own items. */
  depth: number;
}

export interface DeskMessage {
  title: string;
  message: string;
  detail: string;
  buttons: string[];
  defaultId: number;
  cancelId: number;
}

export interface DeskView {
  id: number;
  bridgeScript: string;
  address: string;
  /** In CSS pixels of the page. Without bounds, the view stays loaded but hidden. */
  bounds: { x: number; y: number; width: number; height: number } | null;
}

/** Messages that a page's script sends by itself, without waiting for a response. */
export type DeskReport =
  | { kind: 'focus' }
  | { kind: 'resize' }
  | { kind: 'press' }
  | { kind: 'title'; title: string }
  | { kind: 'pointer'; x: number; y: number };

/**
 * Questions for which a page's script blocks until it has a response: whether the main process handles the event
 * instead of the page.
 */
export type DeskQuestion = { page: string } & (
  | {
      kind: 'key';
      key: string;
      alt: boolean;
      control: boolean;
      meta: boolean;
      shift: boolean;
    }
  | { kind: 'leave'; address: string }
);

/** The values that the stand-in passes to the script. */
export interface PageStart {
  /** The page's own world gets the bridge, and the isolated world draws what Electron would draw. */
  world: 'bridge' | 'desk';
  platform: string;
  origin: string;
  /** The key of the window, so that the stand-in knows which one sends a message. */
  window: string;
  bridgeScript: string;
}

/** Builds the name of a view's frame, which contains the view's id and its bridge script. */
export function viewFrameName(id: number, bridgeScript: string): string {
  return `velmora-view:${id}:${bridgeScript}`;
}

export function viewOfFrameName(name: string): { id: number; bridgeScript: string } | undefined {
  const [kind, id, bridgeScript] = name.split(':');
  return kind === 'velmora-view' && bridgeScript ? { id: Number(id), bridgeScript } : undefined;
}

/** The global names of the functions that connect the stand-in with its script. */
export const WIRE_OUT = '__velmoraWireOut';
export const WIRE_IN = '__velmoraWireIn';
export const DESK_OUT = '__velmoraDeskOut';
export const DESK_IN = '__velmoraDeskIn';

/** The name of the isolated world in which the script runs. */
export const DESK_WORLD = 'velmora-desk';
