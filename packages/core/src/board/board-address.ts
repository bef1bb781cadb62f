import { readPagePath, type PagePath } from '../table-view/page-path';

/** What the 看板 shows at an address. */
export const readBoardAddress = (pathname: string): PagePath => readPagePath('board', pathname);

/** Whether the address shows the cards and no box: there 新增看板資料 of the program's menu is taken. */
export function isBoardCardsPath(pathname: string): boolean {
  const path = readBoardAddress(pathname);
  return path.kind === 'page' && path.rowId === null;
}
