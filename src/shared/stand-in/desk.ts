/**
 * What the stand-in asks of a page that it shows, where a desktop would draw by itself: menus, boxes, a view over the
 * page, the marks of a search. The script that does it runs in each page, in a world that the page does not see.
 */
export interface Desk {
  /** Settles with the number of the chosen item, or null once the menu has closed without a choice. */
  showMenu(items: DeskMenuItem[], at: { x: number; y: number }): Promise<number | null>;
  closeMenu(): void;
  /** Settles with the number of the pressed button. */
  showMessage(box: DeskMessage): Promise<number>;
  /** Settles with a path, or null. */
  askForPath(box: { title: string; path: string }): Promise<string | null>;

  layView(view: DeskView): void;
  removeView(id: number): void;
  /** Gives the focus to a view, or back to the page and to what had it there. */
  focusView(id: number | null): void;

  find(text: string, options: { forward: boolean; fresh: boolean }): { active: number; matches: number };
  stopFind(): void;
}

export interface DeskMenuItem {
  /** None for a line between items. */
  label: string | null;
  key: string;
  enabled: boolean;
  /** How deep it lies below the menu's own items. */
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
  /** In the page's own pixels; none keeps it loaded and out of sight. */
  bounds: { x: number; y: number; width: number; height: number } | null;
}

/** What a page's desk reports by itself, one way. */
export type DeskReport =
  | { kind: 'focus' }
  | { kind: 'resize' }
  | { kind: 'press' }
  | { kind: 'title'; title: string }
  | { kind: 'pointer'; x: number; y: number };

/** What a page's desk asks and waits for in place: whether the main process takes it from the page. */
export type DeskQuestion = { page: string } & (
  | {
      kind: 'key';
      type: 'keyDown' | 'keyUp';
      key: string;
      alt: boolean;
      control: boolean;
      meta: boolean;
      shift: boolean;
    }
  | { kind: 'leave'; address: string }
);

/** What the stand-in hands the script as it puts it into a page. */
export interface PageStart {
  /** The page's own world gets the bridge; a world apart gets the desk. */
  world: 'bridge' | 'desk';
  platform: string;
  origin: string;
  /** The window's key, to know whose question it is. */
  window: string;
  bridgeScript: string;
}

/** The name of a view's frame tells which view it is and which bridge script it takes. */
export function viewFrameName(id: number, bridgeScript: string): string {
  return `velmora-view:${id}:${bridgeScript}`;
}

export function viewOfFrameName(name: string): { id: number; bridgeScript: string } | undefined {
  const [kind, id, bridgeScript] = name.split(':');
  return kind === 'velmora-view' && bridgeScript ? { id: Number(id), bridgeScript } : undefined;
}

/** The global names of the functions between the stand-in and its script. */
export const WIRE_OUT = '__velmoraWireOut';
export const WIRE_IN = '__velmoraWireIn';
export const DESK_OUT = '__velmoraDeskOut';
export const DESK_IN = '__velmoraDeskIn';
export const DESK_WORLD = 'velmora-desk';
