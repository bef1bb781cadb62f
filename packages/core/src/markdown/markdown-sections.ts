const FENCE = /^ {0,3}(`{3,}|~{3,})(.*)$/;
/** A line like this may carry on a list from before the blank line. */
const CONTINUES_A_LIST = /^(\s|[-+*]\s|\d+[.)]\s)/;

/**
 * Cuts Markdown at blank lines into sections that read alone as they do together, except for links that are
 * defined in another section. Text that is added at the end changes no section but the last.
 */
export function markdownSectionsOf(text: string, leastLength = 400): string[] {
  const sections: string[] = [];
  let start = 0;
  let offset = 0;
  let openFence: string | null = null;
  let followsBlank = false;

  // The last line is still being written, and may yet turn out to be a list item.
  for (const line of text.split('\n').slice(0, -1)) {
    const isBlank = line.trim() === '';
    const beginsAnew = followsBlank && !isBlank && openFence === null && !CONTINUES_A_LIST.test(line);
    if (beginsAnew && offset - start >= leastLength) {
      sections.push(text.slice(start, offset));
      start = offset;
    }
    openFence = fenceAfter(line, openFence);
    followsBlank = isBlank;
    offset += line.length + 1;
  }
  return [...sections, text.slice(start)];
}

function fenceAfter(line: string, open: string | null): string | null {
  const [, marks, rest = ''] = FENCE.exec(line.trimEnd()) ?? [];
  if (!marks) return open;
  // Backticks that are closed on their own line are inline code.
  if (open === null) return marks.startsWith('`') && rest.includes('`') ? null : marks;
  return marks.startsWith(open) && rest === '' ? null : open;
}
