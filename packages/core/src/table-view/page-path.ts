import type { TableViewKind } from './view-list-paths';
import { VIEW_SETTING_SECTION } from './view-setting-path';

/** What one of the apps of Table Views shows at an address. */
export type PagePath = ShownPath | { kind: 'none' } | { kind: 'redirect'; to: string };

export type ShownPath =
  | { kind: 'page'; pickId: string | null; rowId: string | null }
  | { kind: 'setting'; viewId: string };

const ROW_SECTION = 'data';

/** The pages that find a view by themselves for a row whose address names none. */
const OPENS_ROWS_WITHOUT_VIEW: Record<TableViewKind, boolean> = {
  board: true,
  calendar: true,
  dataset: false,
};

/** Reads a path without its query and hash, which a redirect keeps. */
export function readPagePath(page: TableViewKind, pathname: string): PagePath {
  const home = `/${page}`;
  if (pathname !== home && !pathname.startsWith(`${home}/`)) return { kind: 'none' };

  const parts = pathname.split('/').slice(2);
  const endsWithSlash = parts.at(-1) === '';
  if (endsWithSlash) parts.pop();

  const shape = parts.includes('') ? null : shapeOf(parts);
  const isLostRow =
    shape?.kind === 'page' && shape.rowId !== null && shape.pickId === null && !OPENS_ROWS_WITHOUT_VIEW[page];
  if (!shape || isLostRow) return { kind: 'redirect', to: home };
  return endsWithSlash ? { kind: 'redirect', to: pathname.slice(0, -1) } : shape;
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

/** The address that reads back as this pick and row. */
export function pagePath(
  page: TableViewKind,
  { pickId, rowId }: { pickId: string | null; rowId: string | null },
): string {
  const pick = pickId === null ? '' : `/${encodeURIComponent(pickId)}`;
  const row = rowId === null ? '' : `/${ROW_SECTION}/${encodeURIComponent(rowId)}`;
  return `/${page}${pick}${row}`;
}

function decoded(part: string): string | null {
  try {
    return decodeURIComponent(part);
  } catch {
    return null;
  }
}
