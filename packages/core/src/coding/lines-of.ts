/** The lines of a text. A line feed at its end does not start another line. */
export function linesOf(text: string): string[] {
  // Splitting by a regular expression takes several times as long, which is noticeable for a hundred thousand lines.
  const lines = text.replaceAll('\r\n', '\n').split('\n');
  if (lines.at(-1) === '') lines.pop();
  return lines;
}
