// Puts outside text into a reply, so that it is shown as it is and never read as Markdown.

export function codeBlock(text: string, language = ''): string {
  const fence = '`'.repeat(Math.max(3, longestBackticks(text) + 1));
  return `${fence}${language}\n${text.replace(/\n$/, '')}\n${fence}`;
}

export function code(text: string): string {
  const marks = '`'.repeat(longestBackticks(text) + 1);
  const padding = text.includes('`') ? ' ' : '';
  return marks + padding + text.replace(/[\r\n]+/g, ' ') + padding + marks;
}

export function table(head: string[], rows: string[][]): string {
  const line = (cells: string[]) => `| ${cells.map((cell) => cell.replaceAll('|', '\\|')).join(' | ')} |`;
  return [head, head.map(() => '---'), ...rows].map(line).join('\n');
}

const longestBackticks = (text: string) =>
  (text.match(/`+/g) ?? []).reduce((most, { length }) => Math.max(most, length), 0);
