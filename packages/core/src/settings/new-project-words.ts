export const NO_PROJECT_HITS = '找不到符合的專案。';
export const BUILD_PROJECT_FAILED = '建立專案失敗';
export const JOIN_PROJECT_FAILED = '加入專案失敗';

export const projectHitJoinLabel = ({ instantJoin }: { instantJoin: boolean }): string =>
  instantJoin ? '加入' : '申請加入';
