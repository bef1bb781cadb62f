import type { TableViewKind } from './view-list-paths';
import { VIEW_SETTING_SECTION } from './view-setting-path';

/** What one of the apps of Table Views shows at an address. */
export type PagePath = ShownPath | { kind: 'none' } | { kind: 'redirect'; to: string };

export type ShownPath = ({ kind: 'page' } & PageAddress) | { kind: 'setting'; viewId: string };

/** The view that an address picks, and the row that is open over it. */
export interface PageAddress {
  pickId: string | null;
  rowId: string | null;
}

export interface PageAddressRules {
  /** The page finds a view by itself for a row whose address names none. */
  opensRowsWithoutView: boolean;
  /** The address of a view's settings also picks that view. */
  settingShowsItsView: boolean;
  /** A view that the page does not list stays in the address. */
  unlistedPickStays: boolean;
}

/** The dataset shows one view at a time, so there a row without a view has no place. */
const ADDRESS_RULES: Record<TableViewKind, PageAddressRules> = {
  board: { opensRowsWithoutView: true, settingShowsItsView: false, unlistedPickStays: false },
  calendar: { opensRowsWithoutView: true, settingShowsItsView: false, unlistedPickStays: false },
  dataset: { opensRowsWithoutView: false, settingShowsItsView: true, unlistedPickStays: false },
};

export const pageAddressRulesOf = (page: TableViewKind): PageAddressRules => ADDRESS_RULES[page];

const ROW_SECTION = 'data';

/** Reads a path without its query and hash, which a redirect keeps. */
export function readPagePath(page: TableViewKind, pathname: string): PagePath {
  const home = `/${page}`;
  if (pathname !== home && !pathname.startsWith(`${home}/`)) return { kind: 'none' };

  const parts = pathname.split('/').slice(2);
  const endsWithSlash = parts.at(-1) === '';
  if (endsWithSlash) parts.pop();

  const shape = parts.includes('') ? null : shapeOf(parts);
  if (!shape || (shape.kind === 'page' && isLostRow(page, shape))) return { kind: 'redirect', to: home };
  return endsWithSlash ? { kind: 'redirect', to: pathname.slice(0, -1) } : shape;
}

/** Whether the address shows the page and no box: there 新增…資料 of the program's menu is taken. */
export function showsPageAlone(page: TableViewKind, pathname: string): boolean {
  const path = readPagePath(page, pathname);
  return path.kind === 'page' && path.rowId === null;
}

/** Reads the parts behind the page's name. Null for an address that the page does not have. */
export function shapeOf(encodedParts: readonly string[]): ShownPath | null {
  const parts = encodedParts.map(decoded);
  if (!parts.every((part) => part !== null)) return null;
  const [first = null, second, third] = parts;

  if (parts.length <= 1) return { kind: 'page', pickId: first, rowId: null };
  if (parts.length === 2 && first === ROW_SECTION) return { kind: 'page', pickId: null, rowId: second! };
  if (parts.length === 2 && first === VIEW_SETTING_SECTION) return { kind: 'setting', viewId: second! };
  if (parts.length === 3 && second === ROW_SECTION) return { kind: 'page', pickId: first, rowId: third! };
  return null;
}

/** The address that reads back as this pick and row. A row that has no place on the page is left out. */
export function pagePath(page: TableViewKind, address: PageAddress): string {
  const { pickId, rowId } = address;
  const pick = pickId === null ? '' : `/${encodeURIComponent(pickId)}`;
  const hasRow = rowId !== null && !isLostRow(page, address);
  return `/${page}${pick}${hasRow ? `/${ROW_SECTION}/${encodeURIComponent(rowId)}` : ''}`;
}

const isLostRow = (page: TableViewKind, { pickId, rowId }: PageAddress) =>
  rowId !== null && pickId === null && !ADDRESS_RULES[page].opensRowsWithoutView;

function decoded(part: string): string | null {
  try {
    return decodeURIComponent(part);
  } catch {
    return null;
  }
}
