const FENCE = /^ {0,3}(`{3,}|~{3,})(.*)$/;
/** A line that may continue a list from before the blank line. */
const CONTINUES_A_LIST = /^(\s|[-+*]\s|\d+[.)]\s)/;

/**
 * Divides Markdown at blank lines into sections that can be parsed separately with the same result. The only exception
 * is a link that is defined in another section. Adding text at the end changes only the last section.
 */
export function markdownSectionsOf(text: string, leastLength = 400): string[] {
  const sections: string[] = [];
  let start = 0;
  let offset = 0;
  let openFence: string | null = null;
  let followsBlank = false;

  // The last line is incomplete, and may still become a list item.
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

/** The marks of the code block that is open after the line, or null. */
export function fenceAfter(line: string, open: string | null): string | null {
  const [, marks, rest = ''] = FENCE.exec(line.trimEnd()) ?? [];
  if (!marks) return open;
  // Backticks that are closed on the same line are inline code.
  if (open === null) return marks.startsWith('`') && rest.includes('`') ? null : marks;
  return marks.startsWith(open) && rest === '' ? null : open;
}
