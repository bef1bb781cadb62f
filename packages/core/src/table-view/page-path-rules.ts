import { readPagePath, type PageAddress, type PageAddressRules, type PagePath } from './page-path';
import type { TableViewKind } from './view-list-paths';

/** What the page shows at an address: one that it replaces is read as the one that takes its place. */
export const shownOf = (page: TableViewKind, path: PagePath): PagePath =>
  path.kind === 'redirect' ? shownOf(page, readPagePath(page, path.to)) : path;

export const addressOf = (path: PagePath): PageAddress | null => (path.kind === 'page' ? path : null);

/** Undefined for a path that says nothing about the pick; null when it picks no view. */
export const pickOf = (path: PagePath): string | null | undefined => addressOf(path)?.pickId;

export const addressPickOf = (path: PagePath, rules: PageAddressRules): string | null | undefined =>
  path.kind === 'setting' && rules.settingShowsItsView ? path.viewId : pickOf(path);

export const isBare = (path: PagePath): boolean => addressWithNoViewOf(path) === 'bare';

/** `bare` for the page's own address, `row` for a row without a view. */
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
 * How the views that a page was left on come back. One view gets its own address, which the address of a row has
 * no room for; several have no address, so the page ticks them, if it can.
 */
export function reopeningOf(
  viewIds: readonly string[],
  address: AddressWithNoView,
  ticks: boolean,
): 'open' | 'tick' | null {
  if (viewIds.length === 1) return address === 'bare' ? 'open' : null;
  return viewIds.length > 1 && ticks && address !== null ? 'tick' : null;
}
