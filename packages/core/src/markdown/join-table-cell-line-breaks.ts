interface TableBody {
  hasLeadingPipes: boolean;
  columns: number;
  /** Whether the previous line is a row of this table, to which a broken line could be added. */
  hasRow: boolean;
}

/**
 * A Markdown table row must be on one line, but pasted text often has line breaks within a cell. This joins such lines
 * to their row, with `<br>` in place of each line break.
 */
export function joinTableCellLineBreaks(markdown: string): string {
  const lines = markdown.split('\n');
  // The parts of each line. They are joined at the end, because joining them one by one would copy a long row many
  // times.
  const output: string[][] = [];
  let fence: string | null = null;
  let body: TableBody | null = null;

  for (let index = 0; index < lines.length; index++) {
    const line = lines[index]!;
    if (fence !== null) {
      if (closesFence(line, fence)) fence = null;
      output.push([line]);
      continue;
    }

    fence = openingFence(line);
    const next = lines[index + 1];
    if (fence !== null || line.trim() === '') {
      body = null;
    } else if (!body) {
      if (line.includes('|') && next !== undefined && isTableSeparator(next)) {
        body = { hasLeadingPipes: next.trim().startsWith('|'), columns: countColumns(next), hasRow: false };
        output.push([line], [next]);
        index++;
        continue;
      }
    } else if (isRow(line, body)) {
      body.hasRow = true;
    } else if (continuesRow(line, output.at(-1)!.at(-1)!, body)) {
      output.at(-1)!.push(line);
      continue;
    } else {
      body = null;
    }
    output.push([line]);
  }
  return output.map(joinParts).join('\n');
}

/** Whether a line is the one below a table's header, such as `| --- | :--: |`. */
export function isTableSeparator(line: string): boolean {
  const cells = line.trim().replace(/^\|/, '').replace(/\|$/, '').split('|');
  return cells.every((cell) => /^:?-+:?$/.test(cell.trim()));
}

function isRow(line: string, body: TableBody): boolean {
  if (body.hasLeadingPipes) return line.trim().startsWith('|');
  return !body.hasRow || countColumns(line) >= body.columns;
}

function joinParts(parts: string[]): string {
  if (parts.length === 1) return parts[0]!;
  const [row, ...wrapped] = parts;
  return [row!.trimEnd(), ...wrapped.map((part) => part.trim())].join('<br>');
}

function continuesRow(line: string, lastPart: string, body: TableBody): boolean {
  if (!body.hasRow || lastPart.trim().endsWith('|')) return false;
  return body.hasLeadingPipes || !looksLikeBlockStart(line);
}

function countColumns(line: string): number {
  const cells = line.trim().split(/(?<!\\)\|/);
  if (cells[0]?.trim() === '') cells.shift();
  if (cells.at(-1)?.trim() === '') cells.pop();
  return cells.length;
}

function looksLikeBlockStart(line: string): boolean {
  return /^(?:#{1,6}\s|>|```|~~~|[-*+]\s|\d+[.)]\s)/.test(line.trim());
}

function openingFence(line: string): string | null {
  return /^ {0,3}(`{3,}|~{3,})/.exec(line)?.[1] ?? null;
}

function closesFence(line: string, fence: string): boolean {
  return /^ {0,3}(`{3,}|~{3,})\s*$/.exec(line)?.[1]?.startsWith(fence) ?? false;
}
