/*
 * Holds the texts of the dialog for creating or joining a project.
 */
import { noneWords } from '../async/read';

export const NO_PROJECT_HITS = noneWords('找不到符合的專案。');
export const BUILD_PROJECT_FAILED = '建立專案失敗';
export const JOIN_PROJECT_FAILED = '加入專案失敗';

/**
 * Must agree with projectHitNote, which reads the same flag: a hit labelled 加入 is described as
 * open to direct joining, and one labelled 申請加入 as needing the owner's consent.
 */
export const projectHitJoinLabel = ({ instantJoin }: { instantJoin: boolean }): string =>
  instantJoin ? '加入' : '申請加入';

export const NEW_PROJECT_LABEL = '＋ 新增專案';
export const NEW_PROJECT_TITLE = '新增專案';
export const NEW_PROJECT_NAME_LABEL = '專案名稱';
export const NEW_PROJECT_NAME_PLACEHOLDER = '例如：設計組';
export const BUILD_PROJECT_LABEL = '建立';
export const PROJECT_SEARCH_PLACEHOLDER = '搜尋專案名稱';
export const PROJECT_SEARCHING = '搜尋中…';
export const SEARCH_PROJECTS_FAILED = '搜尋專案失敗';

export const projectHitNote = ({ instantJoin }: { instantJoin: boolean }): string =>
  instantJoin ? '你的信箱網域符合，可以直接加入' : '需要專案擁有者同意';
