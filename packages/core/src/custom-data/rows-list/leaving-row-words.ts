/** Why a row that is still shown will soon leave its place. */
export function leavingRowWords({
  hasLeft,
  isGrouped,
  isNarrowed,
}: {
  /** Whether the list no longer has the row. Otherwise, it may only have moved far down. */
  hasLeft: boolean;
  isGrouped: boolean;
  isNarrowed: boolean;
}): string {
  if (!hasLeft) return '稍後移走';
  if (isGrouped) return '已不在這一組，稍後移走';
  return isNarrowed ? '不在篩選結果中，稍後移走' : '已不在這裡，稍後移走';
}
