export function isFilledText(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}
