/** Why a row that is still shown will soon leave its place. */
export function leavingRowWords({
  isGrouped,
  isNarrowed,
}: {
  isGrouped: boolean;
  isNarrowed: boolean;
}): string {
  if (isGrouped) return '已不在這一組，稍後移走';
  return isNarrowed ? '不在篩選結果中，稍後移走' : '已不在這裡，稍後移走';
}
