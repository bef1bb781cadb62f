export function removeChipLabel(label: string): string {
  return `移除 ${label}`;
}

/** What a screen reader says for the "+6" after a cut line of chips. */
export function moreChipsLabel(count: number): string {
  return `另有 ${count} 個`;
}
