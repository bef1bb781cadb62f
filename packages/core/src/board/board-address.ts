import { readPagePath, type PagePath } from '../table-view/page-path';

/** What the 看板 shows at an address. */
export const readBoardAddress = (pathname: string): PagePath => readPagePath('board', pathname);
