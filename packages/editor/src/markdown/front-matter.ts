const KEY = /^[\p{L}\p{N}_"'][^:]*:(?:\s|$)/u;
/** Matches the other lines of YAML: those inside a list or a nested value, comments and empty lines. */
const YAML_LINE = /^(?:\s|[-#\]}]|$)/;

/**
 * Converts the front matter of a file, which is YAML between two "---" lines, to a block of code. Many note programs
 * write it. Markdown does not know it, and would interpret it as one large heading.
 */
export function frontMatterAsCode(markdown: string): string {
  if (!/^\uFEFF?---\s*\n/.test(markdown)) return markdown;
  const lines = markdown.split('\n');
  if (!KEY.test(lines[1]!)) return markdown;
  const end = lines.findIndex((line, index) => index > 0 && !KEY.test(line) && !isInside(line));
  if (end < 0 || !isMark(lines[end]!)) return markdown;
  return ['~~~~~~yaml', ...lines.slice(1, end), '~~~~~~', ...lines.slice(end + 1)].join('\n');
}

const isMark = (line: string) => /^(?:---|\.\.\.)\s*$/.test(line);
const isInside = (line: string) => YAML_LINE.test(line) && !isMark(line);
