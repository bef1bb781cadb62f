/** A line feed at the very end closes the last line and starts no new one. */
export function linesOf(text: string): string[] {
  // Splitting at a pattern takes several times as long, which shows with a hundred thousand lines.
  const lines = text.replaceAll('\r\n', '\n').split('\n');
  if (lines.at(-1) === '') lines.pop();
  return lines;
}
