import type { TableViewKind } from './view-list-paths';
import { VIEW_SETTING_SECTION } from './view-setting-path';

/** What an app with table views shows at an address. */
export type PagePath = ShownPath | { kind: 'none' } | { kind: 'redirect'; to: string };

export type ShownPath = ({ kind: 'page' } & PageAddress) | { kind: 'setting'; viewId: string };

/** The view in an address, and the row that is open. */
export interface PageAddress {
  pickId: string | null;
  rowId: string | null;
}

export interface PageAddressRules {
  /** Whether the page can open a row without a view in the address. It then finds a view by itself. */
  opensRowsWithoutView: boolean;
  /** Whether the address of a view's settings also selects that view. */
  settingShowsItsView: boolean;
}

/** The 資料集 shows one view at a time, so it cannot open a row without a view. */
const ADDRESS_RULES: Record<TableViewKind, PageAddressRules> = {
  board: { opensRowsWithoutView: true, settingShowsItsView: false },
  calendar: { opensRowsWithoutView: true, settingShowsItsView: false },
  dataset: { opensRowsWithoutView: false, settingShowsItsView: true },
};

export const pageAddressRulesOf = (page: TableViewKind): PageAddressRules => ADDRESS_RULES[page];

const ROW_SECTION = 'data';

/** `pathname` has no query or hash. They are kept in a redirect. */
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

/** Whether the page is shown without a dialog. Only then is 新增…資料 in the program's menu enabled. */
export function showsPageAlone(page: TableViewKind, pathname: string): boolean {
  const path = readPagePath(page, pathname);
  return path.kind === 'page' && path.rowId === null;
}

/** Reads the parts after the name of the page. Null for an invalid address. */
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

/** The address for a view and a row. A row that cannot be opened there is left out. */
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
