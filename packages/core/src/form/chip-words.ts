export function removeChipLabel(label: string): string {
  return `移除 ${label}`;
}

/** The accessible name of the "+6" after chips that do not fit. */
export function moreChipsLabel(count: number): string {
  return `另有 ${count} 個`;
}
