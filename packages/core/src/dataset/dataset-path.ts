import { readPagePath, type PagePath } from '../table-view/page-path';

/** What the 資料集 shows at an address. */
export type DatasetPath =
  | { kind: 'none' }
  | { kind: 'redirect'; to: string }
  | { kind: 'page'; viewId: string | null; rowId: string | null }
  | { kind: 'setting'; viewId: string };

export function readDatasetPath(pathname: string): DatasetPath {
  const path = readPagePath('dataset', pathname);
  if (path.kind === 'page') return { kind: 'page', viewId: path.pickId, rowId: path.rowId };
  return path.kind === 'redirect' ? lastRedirectOf(path) : path;
}

/** Follows a redirect that leads to another one, so that the address is replaced once. */
function lastRedirectOf(redirect: Extract<PagePath, { kind: 'redirect' }>) {
  const target = readPagePath('dataset', redirect.to);
  return target.kind === 'redirect' ? target : redirect;
}

/** Whether the address shows the grid and no box: there 新增資料集資料 of the program's menu is taken. */
export function isDatasetGridPath(pathname: string): boolean {
  const path = readDatasetPath(pathname);
  return path.kind === 'page' && path.rowId === null;
}
