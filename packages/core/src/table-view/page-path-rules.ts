import { readPagePath, type PageAddress, type PageAddressRules, type PagePath } from './page-path';
import type { TableViewKind } from './view-list-paths';

/** What the page shows at an address. For a redirect, this is what its target shows. */
export const shownOf = (page: TableViewKind, path: PagePath): PagePath =>
  path.kind === 'redirect' ? shownOf(page, readPagePath(page, path.to)) : path;

export const addressOf = (path: PagePath): PageAddress | null => (path.kind === 'page' ? path : null);

/** The id of the picked view. Null if the address picks none, and undefined if it says nothing about views. */
export const pickOf = (path: PagePath): string | null | undefined => addressOf(path)?.pickId;

export const addressPickOf = (path: PagePath, rules: PageAddressRules): string | null | undefined =>
  path.kind === 'setting' && rules.settingShowsItsView ? path.viewId : pickOf(path);

export const isBare = (path: PagePath): boolean => addressWithNoViewOf(path) === 'bare';

/** `bare` for the address of the page itself, and `row` for that of a row without a view. */
export type AddressWithNoView = 'bare' | 'row' | null;

export function addressWithNoViewOf(path: PagePath): AddressWithNoView {
  if (path.kind !== 'page' || path.pickId !== null) return null;
  return path.rowId === null ? 'bare' : 'row';
}

export function samePath(one: PagePath, other: PagePath): boolean {
  if (one.kind === 'page' && other.kind === 'page') {
    return one.pickId === other.pickId && one.rowId === other.rowId;
  }
  if (one.kind === 'setting' && other.kind === 'setting') return one.viewId === other.viewId;
  return one.kind === 'none' && other.kind === 'none';
}

export const samePick = (one: readonly string[], other: readonly string[]): boolean =>
  one.length === other.length && one.every((id, index) => id === other[index]);

/**
 * How the page restores the views that were shown when the person left. A single view becomes part of the address,
 * unless that is the address of a row. Several views cannot be in an address, so the page selects them itself, if it
 * can.
 */
export function reopeningOf(
  viewIds: readonly string[],
  address: AddressWithNoView,
  ticks: boolean,
): 'open' | 'tick' | null {
  if (viewIds.length === 1) return address === 'bare' ? 'open' : null;
  return viewIds.length > 1 && ticks && address !== null ? 'tick' : null;
}
